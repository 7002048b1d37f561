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
constexpr int spriteCount = 200, labelCount = 50, pictureCount = 30, buttonCount = 20;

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
        SceneObject& window = makeUiObject("window", root);
        window.add<engine::Panel>();
        return window;
    }
    static SceneObject& makeUiObject(const char* name, SceneObject& parent) {
        SceneObject& uiObject = SceneObject::make(name, parent);
        uiObject.layer(engine::layer::ui);
        return uiObject;
    }

    engine::Handle<engine::Atlas> atlas;
    engine::Handle<engine::Texture> texture;

private:
    Game() {
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().persistentDataPath(folder / "data");
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Clock::getInstance().freeze();
        engine::registerEngineClasses();
        for (const std::string& path :
             {std::string("/uiatlas/") + atlasName + ".ab", std::string(picturePath)})
            engine::files::write(UrlManager::ResourcesRootPath() + path,
                                 engine::files::read(SAMPLE_CONTENT + path));
        root.add<engine::UiRoot>();
        makeUiObject("pool", root);
        PoolManager::registPoolableType<AtlasImage>(spriteCount);
        PoolManager::registPoolableType<TextField>(labelCount);
        PoolManager::registPoolableType<Image>(pictureCount);
        PoolManager::registPoolableType<Button>(buttonCount);

        // These two controls are never removed, so that the atlas and the picture stay loaded.
        SceneObject& window = makeWindow();
        const auto sprite = UICreate::createUIAtlasImage(window, atlasName, spriteName, 0, 0, 0, 0);
        const auto picture = UICreate::createImage(window, picturePath, 0, 0, 0, 0);
        const auto& spriteWidget = dynamic_cast<engine::Sprite&>(*sprite->widget);
        const auto& pictureWidget = dynamic_cast<engine::Picture&>(*picture->widget);
        while (!spriteWidget.atlas() || !pictureWidget.texture()) {
            runFrame();
            std::this_thread::yield();
        }
        atlas = spriteWidget.atlas();
        texture = pictureWidget.texture();
    }

    const engine::TemporaryFolder folder;
    SceneObject& root = SceneObject::make("root");
};

/// Opens and closes a window again and again. Only the opening is measured.
template <class FillWindow, class EmptyWindow>
void measureWindowOpening(benchmark::State& state, const FillWindow& fillWindow,
                          const EmptyWindow& emptyWindow) {
    Game& game = Game::getInstance();
    const auto openAndCloseWindow = [&](const auto& fillFunction) {
        SceneObject& window = game.makeWindow();
        fillFunction(window);
        game.runFrame();
        emptyWindow(window);
        window.destroy();
        game.runFrame();
    };
    openAndCloseWindow(fillWindow);  // the first run isn't measured, because it fills the pools of controls
    for (auto _ : state)
        openAndCloseWindow([&](SceneObject& window) {
            const auto begin = std::chrono::steady_clock::now();
            fillWindow(window);
            state.SetIterationTime(
                std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
        });
}

void controlsFromFilledPools(benchmark::State& state) {
    measureWindowOpening(
        state,
        [](SceneObject& window) {
            for (int i = 0; i < spriteCount; ++i)
                UICreate::createUIAtlasImage(window, atlasName, spriteName, i, i, 120, 44)->setDepth(1);
            for (int i = 0; i < labelCount; ++i)
                UICreate::createLabel(window, "当前 level", i, i, 200, 30, 20)->setDepth(2);
            for (int i = 0; i < pictureCount; ++i)
                UICreate::createImage(window, picturePath, i, i, 160, 90)->setDepth(3);
            for (int i = 0; i < buttonCount; ++i)
                UICreate::createButton(window, "Set out", i, i, 120, 44)->setDepth(4);
        },
        [](SceneObject& window) { WindowMananger::returnToPool(window.transform()); });
}
BENCHMARK(controlsFromFilledPools)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// For comparison: the same widgets, made with the engine's UI toolkit and without the game's controls.
void plainEngineWidgets(benchmark::State& state) {
    const Game& game = Game::getInstance();
    const auto addWidget = [](auto* widgetType, SceneObject& window, const char* name, int i, int width,
                              int height, int depth) -> auto& {
        SceneObject& object = Game::makeUiObject(name, window);
        object.transform().localPosition({i, i, 0});
        auto& widget = object.add<std::remove_pointer_t<decltype(widgetType)>>();
        widget.size(width, height);
        widget.depth(depth);
        return widget;
    };
    const auto addSprite = [&](SceneObject & window, int i, int depth) -> auto& {
        auto& sprite = addWidget(static_cast<engine::Sprite*>(nullptr), window, "sprite", i, 120, 44, depth);
        sprite.atlas(game.atlas);
        sprite.spriteName(spriteName);
        sprite.drawType(engine::PictureWidget::DrawType::sliced);
        return sprite;
    };
    const auto addLabel = [&](SceneObject& window, const char* text, int i, int depth) {
        auto& label = addWidget(static_cast<engine::Label*>(nullptr), window, "label", i, 200, 30, depth);
        label.text(text);
        label.fontSize(20);
    };
    measureWindowOpening(
        state,
        [&](SceneObject& window) {
            for (int i = 0; i < spriteCount; ++i) addSprite(window, i, 1);
            for (int i = 0; i < labelCount; ++i) addLabel(window, "当前 level", i, 2);
            for (int i = 0; i < pictureCount; ++i)
                addWidget(static_cast<engine::Picture*>(nullptr), window, "picture", i, 160, 90, 3)
                    .texture(game.texture);
            for (int i = 0; i < buttonCount; ++i) {
                SceneObject& button = Game::makeUiObject("button", window);
                auto& buttonSprite = addSprite(button, i, 4);
                buttonSprite.object().add<engine::BoxCollider>();
                buttonSprite.resizesCollider(true);
                engine::EventListener::of(buttonSprite.object()).press = [](SceneObject&, bool) {};
                addLabel(button, "Set out", i, 6);
            }
        },
        [](SceneObject&) {});
}
BENCHMARK(plainEngineWidgets)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
