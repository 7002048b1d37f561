#include "client/resource/UrlManager.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Button.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/PoolManager.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/EngineClasses.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/MainThread.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Layers.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiRoot.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <string>
#include <thread>

namespace client {
namespace {

using engine::SceneObject;

// A screen of 300 controls, as many of each class as its pool can hold.
constexpr int sprites = 200, labels = 50, pictures = 30, buttons = 20;

constexpr const char* atlasName = "commonAtlas3";
constexpr const char* spriteName = "ui_common_huanganniu";
constexpr const char* picturePath = "/images/landscape.png";

/// A running game that has loaded one atlas and one picture.
class Game {
public:
    static Game& getInstance() {
        static Game& instance = *new Game;
        return instance;
    }

    void runFrame() {
        engine::Clock::getInstance().advance(0.001);
        engine::mainThread::runPostedTasks();
        LoadManager::getInstance().OnFrame();
        engine::Frame::getInstance().run();
    }
    SceneObject& makeWindow() {
        SceneObject& window = make("window", root);
        window.add<engine::Panel>();
        return window;
    }
    static SceneObject& make(const char* name, SceneObject& parent) {
        SceneObject& made = SceneObject::make(name, parent);
        made.layer(engine::layer::ui);
        return made;
    }

    engine::Handle<engine::Atlas> atlas;
    engine::Handle<engine::Texture> texture;

private:
    Game() {
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().persistentDataPath(folder / "data");
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Clock::getInstance().hold();
        engine::registerEngineClasses();
        for (const std::string& path :
             {std::string("/uiatlas/") + atlasName + ".ab", std::string(picturePath)})
            engine::files::write(UrlManager::ResourcesRootPath() + path,
                                 engine::files::read(SAMPLE_CONTENT + path));
        root.add<engine::UiRoot>();
        make("pool", root);
        PoolManager::registPoolableType<AtlasImage>(sprites);
        PoolManager::registPoolableType<TextField>(labels);
        PoolManager::registPoolableType<Image>(pictures);
        PoolManager::registPoolableType<Button>(buttons);

        // These two controls are never removed, so that the atlas and the picture stay loaded.
        SceneObject& window = makeWindow();
        const auto sprite = UICreate::createUIAtlasImage(window, atlasName, spriteName, 0, 0, 0, 0);
        const auto picture = UICreate::createImage(window, picturePath, 0, 0, 0, 0);
        const auto& shown = dynamic_cast<engine::Sprite&>(*sprite->widget);
        const auto& seen = dynamic_cast<engine::Picture&>(*picture->widget);
        while (!shown.atlas() || !seen.texture()) {
            runFrame();
            std::this_thread::yield();
        }
        atlas = shown.atlas();
        texture = seen.texture();
    }

    const engine::TemporaryFolder folder;
    SceneObject& root = SceneObject::make("root");
};

/// Opens and closes a window again and again. Only the opening is measured.
template <class Open, class Close>
void measure(benchmark::State& state, const Open& open, const Close& close) {
    Game& game = Game::getInstance();
    const auto run = [&](const auto& timed) {
        SceneObject& window = game.makeWindow();
        timed(window);
        game.runFrame();
        close(window);
        window.destroy();
        game.runFrame();
    };
    run(open);  // the first run isn't measured, because it fills the pools of controls
    for (auto _ : state)
        run([&](SceneObject& window) {
            const auto begin = std::chrono::steady_clock::now();
            open(window);
            state.SetIterationTime(
                std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
        });
}

void controlsFromFilledPools(benchmark::State& state) {
    measure(
        state,
        [](SceneObject& window) {
            for (int i = 0; i < sprites; ++i)
                UICreate::createUIAtlasImage(window, atlasName, spriteName, i, i, 120, 44)->setDepth(1);
            for (int i = 0; i < labels; ++i)
                UICreate::createLabel(window, "当前 level", i, i, 200, 30, 20)->setDepth(2);
            for (int i = 0; i < pictures; ++i)
                UICreate::createImage(window, picturePath, i, i, 160, 90)->setDepth(3);
            for (int i = 0; i < buttons; ++i)
                UICreate::createButton(window, "Set out", i, i, 120, 44)->setDepth(4);
        },
        [](SceneObject& window) { WindowMananger::returnToPool(window.transform()); });
}
BENCHMARK(controlsFromFilledPools)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// For comparison: the same widgets, made with the engine's UI toolkit and without the game's controls.
void plainEngineWidgets(benchmark::State& state) {
    const Game& game = Game::getInstance();
    const auto add = [](auto* kind, SceneObject& window, const char* name, int i, int width, int height,
                        int depth) -> auto& {
        SceneObject& object = Game::make(name, window);
        object.transform().localPosition({i, i, 0});
        auto& widget = object.add<std::remove_pointer_t<decltype(kind)>>();
        widget.size(width, height);
        widget.depth(depth);
        return widget;
    };
    const auto addSprite = [&](SceneObject & window, int i, int depth) -> auto& {
        auto& sprite = add(static_cast<engine::Sprite*>(nullptr), window, "sprite", i, 120, 44, depth);
        sprite.atlas(game.atlas);
        sprite.spriteName(spriteName);
        sprite.drawType(engine::PictureWidget::DrawType::sliced);
        return sprite;
    };
    const auto addLabel = [&](SceneObject& window, const char* text, int i, int depth) {
        auto& label = add(static_cast<engine::Label*>(nullptr), window, "label", i, 200, 30, depth);
        label.text(text);
        label.fontSize(20);
    };
    measure(
        state,
        [&](SceneObject& window) {
            for (int i = 0; i < sprites; ++i) addSprite(window, i, 1);
            for (int i = 0; i < labels; ++i) addLabel(window, "当前 level", i, 2);
            for (int i = 0; i < pictures; ++i)
                add(static_cast<engine::Picture*>(nullptr), window, "picture", i, 160, 90, 3)
                    .texture(game.texture);
            for (int i = 0; i < buttons; ++i) {
                SceneObject& button = Game::make("button", window);
                auto& face = addSprite(button, i, 4);
                face.object().add<engine::BoxCollider>();
                face.resizesCollider(true);
                engine::EventListener::of(face.object()).press = [](SceneObject&, bool) {};
                addLabel(button, "Set out", i, 6);
            }
        },
        [](SceneObject&) {});
}
BENCHMARK(plainEngineWidgets)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
