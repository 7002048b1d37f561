#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/lua/LuaManager.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Button.h"
#include "client/ui/controls/CheckBox.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/NumberImage.h"
#include "client/ui/controls/PoolManager.h"
#include "client/ui/controls/UICreate.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Layers.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiRoot.h"
#include "tests/client/resource/LoaderTest.h"

#include <filesystem>

namespace client {
namespace {

using engine::SceneObject;
using engine::TouchPhase;

/// The gallery: pages that show all controls, built by the scripts of the sample game with its own sprites.
class GalleryTest : public LoaderTest {
protected:
    GalleryTest() {
        engine::Screen::getInstance().resize(1280, 720);
        SceneObject::make("Main Camera");
        SceneObject& root = makeUiObject("UI Root", nullptr);
        root.add<engine::UiRoot>();
        makeUiObject("pool", root);
        makeUiObject("uiContainer", root);
        SceneObject& cameraObject = makeUiObject("Camera", root);
        auto& camera = cameraObject.add<engine::Camera>();
        camera.isOrthographic = true;
        camera.orthographicSize = 1;
        camera.nearPlane = -30;
        camera.layers = engine::layer::mask(engine::layer::ui);
        cameraObject.add<engine::EventCamera>();
        UICreate::registerPoolableTypes();

        for (const char* file : {"casual.gl", "casualDes.gl"})
            storeResource(std::string("/lua/") + file,
                          engine::files::read(std::string(SAMPLE_SCRIPTS "/") + file));
        for (const auto& file : std::filesystem::directory_iterator(SAMPLE_CONTENT "/uiatlas"))
            if (file.path().extension() == ".ab")
                storeResource("/uiatlas/" + file.path().filename().string(),
                              engine::files::read(file.path()));
        for (const char* path : {"/images/landscape.png", "/video/LoginBgVideo230113.mp4"})
            storeResource(path, engine::files::read(std::string(SAMPLE_CONTENT) + path));
        luaManager.init();
        waitUntil([this] {
            engine::Frame::getInstance().run();
            FrameTimerManager::getInstance().frameHandle(true);
            return luaManager.isBind();
        });
    }
    ~GalleryTest() override { luaManager.dispose(); }

    static SceneObject& makeUiObject(const char* name, const engine::Handle<SceneObject>& parent) {
        SceneObject& object = SceneObject::make(name, parent);
        object.layer(engine::layer::ui);
        return object;
    }
    void runFramesFor(double seconds) {
        for (; seconds > 0; seconds -= 0.05) {
            tick(0.05);
            engine::Frame::getInstance().run();
            FrameTimerManager::getInstance().frameHandle(true);
            std::this_thread::yield();
        }
    }
    void openPage(const std::string& page) {
        luaManager.getFuntion("showControls").call(page);
        runFramesFor(0.3);
    }
    void tap(float x, float y) {
        for (const TouchPhase phase : {TouchPhase::began, TouchPhase::ended}) {
            engine::Input::getInstance().reportTouch(engine::Input::mouseFinger, phase, {x, y});
            runFramesFor(0.05);
        }
    }
    static std::size_t countObjects() {
        std::size_t count = 0;
        for (const char* rootName : {"uiContainer", "pool"})
            for (const auto& transform :
                 engine::Scenes::getInstance().find(rootName)->collect<engine::Transform>(
                     engine::SearchScope::liveAndHidden))
                count += transform.object().isDestroyed() ? 0 : 1;
        return count;
    }

    LuaManager& luaManager = LuaManager::getInstance();
};

TEST_F(GalleryTest, loadingTheAtlasDoesntResetASpritesSizeOrAlpha) {
    const auto bar = UICreate::createUIAtlasImage(engine::Scenes::getInstance().find("uiContainer"),
                                                  "controls", "bar", 0, 0, 100, 20);
    bar->widget->size(40, 20);
    bar->widget->alpha(0);
    bool isLoaded = false;
    bar->addLoadCompleteFun([&isLoaded](const engine::Handle<SceneObject>&) { isLoaded = true; });
    waitUntil([&isLoaded] { return isLoaded; });
    EXPECT_EQ(bar->widget->width(), 40);
    EXPECT_EQ(bar->widget->alpha(), 0);
}

TEST_F(GalleryTest, reopeningAPageCreatesNoAdditionalObjects) {
    const auto openAllPages = [this] {
        for (const char* page :
             {"Buttons", "Texts", "Inputs", "Bars", "Pictures", "Toolkit", "Video", "Models"})
            openPage(page);
        return countObjects();
    };
    openAllPages();
    const std::size_t objectCount = openAllPages();
    for (int i = 0; i < 3; ++i) EXPECT_EQ(openAllPages(), objectCount);
    EXPECT_THAT(loggedText, testing::Not(testing::HasSubstr("exception")));

    loggedText.clear();
    MsgUtil::callFunc("LUA_OBJECT_NUM", 1);
    EXPECT_THAT(loggedText, testing::HasSubstr("pool:AtlasImage   "));
}

TEST_F(GalleryTest, controlsRespondToTapsWhereTheyAreVisible) {
    const auto shownMessage = [] {
        for (const auto& label : engine::Scenes::getInstance().find("uiContainer")->collect<engine::Label>())
            if (label.text().find(": ") != std::string::npos) return label.text();
        return std::string();
    };
    openPage("Buttons");
    tap(340, 535);
    EXPECT_EQ(shownMessage(), "pressed: Set out");
    tap(494, 535);
    EXPECT_EQ(shownMessage(), "pressed: Set out") << "a disabled button reacted to a tap";
    tap(860, 543);
    EXPECT_EQ(shownMessage(), "ticked: false") << "a tap on the label of the check box didn't change it";
    tap(760, 490);
    EXPECT_EQ(shownMessage(), "ticked: false") << "a tap beside the next check box changed it";
}

}  // namespace
}  // namespace client
