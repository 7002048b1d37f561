#include "engine/core/Error.h"
#include "engine/physics/BoxCollider.h"
#include "engine/ui/DeveloperWindow.h"
#include "engine/ui/EventListener.h"
#include "tests/engine/ui/UiTest.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class EventTest : public UiTest {
protected:
    /// Makes an object with a touch area of 100 x 100 pixels around `position`, which is relative to the
    /// parent.
    SceneObject& makeTouchArea(const std::string& name, SceneObject& parent, const Vector2& position = {}) {
        SceneObject& touchArea = makeObject(name, parent, position);
        touchArea.add<BoxCollider>().size({100, 100, 0});
        EventListener::of(touchArea).press = [this](SceneObject& object, bool isDown) {
            recordedEvents.push_back(object.name() + (isDown ? " down" : " up"));
        };
        EventListener::of(touchArea).focus = [this](SceneObject& object, bool hasFocus) {
            recordedEvents.push_back(object.name() + (hasFocus ? " gained" : " lost"));
        };
        return touchArea;
    }
    Picture& makeButton(const std::string& name, SceneObject& parent, int depth,
                        const Vector2& position = {}) {
        Picture& button = makeTouchArea(name, parent, position).add<Picture>();
        button.texture(redTexture);
        button.depth(depth);
        return button;
    }
    /// The name of the object that would get a press at this point, or "" if there is none.
    std::string pressedObjectName(const Vector2& point = {400, 300}) {
        runFrame();
        const Handle<SceneObject> object = camera.object().get<EventCamera>()->objectAt(point);
        return object ? object->name() : "";
    }

    std::vector<std::string> recordedEvents;
    SceneObject& panelObject = panel.object();
};

TEST_F(EventTest, theTopmostWidgetReceivesThePressAndItsRelease) {
    makeButton("low", panelObject, 1);
    makeButton("high", panelObject, 2);
    press({400, 300});
    EXPECT_THAT(std::exchange(recordedEvents, {}), ElementsAre("high gained", "high down"));
    Input::getInstance().reportTouch(Input::mouseFinger, TouchPhase::moved, {10, 10});
    runFrame();
    release({10, 10});
    EXPECT_THAT(std::exchange(recordedEvents, {}), ElementsAre("high up"));
    press({10, 10});
    release({10, 10});
    EXPECT_THAT(recordedEvents, ElementsAre("high lost"));
}

TEST_F(EventTest, depthAndVisibilityDecideWhichWidgetIsPressed) {
    Widget& backButton = makeButton("back", panelObject, 7);
    EXPECT_EQ(pressedObjectName(), "back");
    Widget& laterButton = makeButton("later", panelObject, 7);
    EXPECT_EQ(pressedObjectName(), "later")
        << "of two widgets at the same depth, the one drawn later should be pressed";
    Panel& window = makePanel(root, 1);
    Widget& windowButton = makeButton("in window", window.object(), -10);
    EXPECT_EQ(pressedObjectName(), "in window");
    panel.sortingOrder = 1;
    EXPECT_EQ(pressedObjectName(), "later");

    laterButton.alpha(0.003f);
    EXPECT_EQ(pressedObjectName(), "later");
    laterButton.alpha(0);
    EXPECT_EQ(pressedObjectName(), "back");
    panel.clipping = Panel::Clipping::soft;
    panel.clipRegion = {200, 0, 100, 100};
    EXPECT_EQ(pressedObjectName(), "in window") << "the widgets of the other panel are clipped away";
    windowButton.object().shown(false);
    backButton.object().layer(layer::standard);
    EXPECT_EQ(pressedObjectName(), "");
    EXPECT_EQ(pressedObjectName({600, 300}), "") << "no widget should reach this point";
}

TEST_F(EventTest, aColliderWithoutAWidgetLiesDirectlyBehindItsChildWidgets) {
    SceneObject& ground = makeTouchArea("ground", root.transform().object());
    root.add<Panel>().depth(0);
    panel.depth(1);
    SceneObject& list = makeTouchArea("list", panelObject);
    makePicture(list, redTexture, 5);
    Widget& mask = makeButton("mask", panelObject, -10);
    EXPECT_EQ(pressedObjectName(), "list") << "the list should lie above the mask, because its picture does";
    makeButton("entry", list, 5);
    EXPECT_EQ(pressedObjectName(), "entry");
    list.destroy();
    EXPECT_EQ(pressedObjectName(), "mask");
    mask.object().destroy();
    EXPECT_EQ(pressedObjectName(), "ground");
    ground.get<BoxCollider>()->enabled(false);
    EXPECT_EQ(pressedObjectName(), "");
}

TEST_F(EventTest, disabledListenersAndCollidersReceiveNoNewPress) {
    SceneObject& button = makeButton("button", panelObject, 1).object();
    makeButton("behind", panelObject, 0);
    button.get<EventListener>()->enabled(false);
    press({400, 300});
    release({400, 300});
    EXPECT_THAT(recordedEvents, IsEmpty()) << "a disabled button should still block the one behind it";
    button.get<EventListener>()->enabled(true);
    press({400, 300});
    button.get<BoxCollider>()->enabled(false);
    release({400, 300});
    EXPECT_THAT(std::exchange(recordedEvents, {}), ElementsAre("button down", "button up"));
    press({400, 300});
    EXPECT_THAT(std::exchange(recordedEvents, {}), ElementsAre("behind gained", "behind down"));
    camera.object().get<EventCamera>()->enabled(false);
    release({400, 300});
    press({400, 300});
    EXPECT_THAT(recordedEvents, ElementsAre("behind up", "behind lost"));
}

TEST_F(EventTest, aButtonHiddenByItsOwnPressStillReceivesTheRelease) {
    Panel& window = makePanel(root, 5);
    SceneObject& button = makeButton("hide", window.object(), 1).object();
    EventListener::of(button).press = [&](SceneObject& object, bool isDown) {
        recordedEvents.push_back(isDown ? "down" : "up");
        object.transform().localScale(Vector3(isDown ? 1.1f : 1));
        if (isDown) window.object().shown(false);
    };
    press({400, 300});
    release({10, 10});
    EXPECT_THAT(std::exchange(recordedEvents, {}), ElementsAre("hide gained", "down", "up"));
    EXPECT_EQ(button.transform().localScale().x, 1)
        << "the button should have its normal size when it is shown again";
    press({10, 10});
    EXPECT_THAT(recordedEvents, ElementsAre("hide lost"));
}

TEST_F(EventTest, aTouchThatMovesFarIsADragAndAnyOtherIsAClick) {
    SceneObject& button = makeTouchArea("button", panelObject);
    EventListener& buttonListener = EventListener::of(button);
    const auto recordingCallback = [this](const std::string& eventName) {
        return [this, eventName](SceneObject& object) {
            recordedEvents.push_back(object.name() + eventName +
                                     std::to_string(EventListener::currentTouchId()));
        };
    };
    buttonListener.focus = {};
    buttonListener.click = recordingCallback(" click ");
    buttonListener.dragStart = recordingCallback(" drag ");
    buttonListener.dragEnd = recordingCallback(" drag end ");
    EventListener::Hooks& globalHooks = EventListener::hooks();
    globalHooks.click = recordingCallback(" any click ");
    globalHooks.dragStart = recordingCallback(" any drag ");
    globalHooks.press = [this](SceneObject&, bool isDown) {
        recordedEvents.emplace_back(isDown ? "any down" : "any up");
    };

    press({400, 300});
    Input::getInstance().reportTouch(Input::mouseFinger, TouchPhase::moved, {410, 300});
    runFrame();
    release({410, 300});
    EXPECT_THAT(std::exchange(recordedEvents, {}),
                ElementsAre("any down", "button down", "any up", "button up", "button any click -1",
                            "button click -1"));

    Input::getInstance().reportTouch(7, TouchPhase::began, {400, 300});
    runFrame();
    Input::getInstance().reportTouch(7, TouchPhase::moved, {400, 311});
    runFrame();
    Input::getInstance().reportTouch(7, TouchPhase::moved, {400, 300});
    runFrame();
    Input::getInstance().reportTouch(7, TouchPhase::ended, {400, 300});
    runFrame();
    EXPECT_THAT(std::exchange(recordedEvents, {}),
                ElementsAre("any down", "button down", "button any drag 0", "button drag 0",
                            "button drag end 0", "any up", "button up"));

    press({10, 10});
    release({200, 10});
    EXPECT_THAT(recordedEvents, IsEmpty()) << "no object lies at this point";
    globalHooks = {};
}

TEST_F(EventTest, handlersThatPassTheFocusBackAndForthCauseNoEndlessLoop) {
    SceneObject& firstButton = makeButton("first", panelObject, 1, {-200, 0}).object();
    SceneObject& secondButton = makeButton("second", panelObject, 1, {200, 0}).object();
    for (SceneObject* const button : {&firstButton, &secondButton})
        EventListener::of(*button).focus = [&](SceneObject& object, bool hasFocus) {
            recordedEvents.push_back(object.name() + (hasFocus ? " gained" : " lost"));
            if (!hasFocus) focus::give(object);
        };
    focus::give(firstButton);
    focus::give(secondButton);
    EXPECT_EQ(focus::object(), &firstButton) << "the first button should take the focus back";
    EXPECT_THAT(recordedEvents, ElementsAre("first gained", "first lost", "first gained"));
    EXPECT_THAT(loggedLines, IsEmpty());

    EventListener::of(firstButton).focus = [&](SceneObject&, bool) { focus::give(secondButton); };
    EventListener::of(secondButton).focus = [&](SceneObject&, bool) { focus::give(firstButton); };
    focus::give(secondButton);
    EXPECT_EQ(loggedLines.size(), 1);
}

TEST_F(EventTest, aHandlerMayCloseItsOwnWindow) {
    Panel& window = makePanel(root, 5);
    SceneObject& button = makeButton("close", window.object(), 1).object();
    bool hasHandlerFinished = false;
    EventListener::of(button).press = [&](SceneObject& object, bool) {
        window.object().destroy();
        EventListener::of(object).press = nullptr;
        hasHandlerFinished = object.name() == "close" && object.transform().position().x > 0;
    };
    press({400, 300});
    EXPECT_TRUE(hasHandlerFinished);
    release({400, 300});
    EXPECT_THAT(loggedLines, IsEmpty());
    EventListener::of(makeButton("failing", panelObject, 1).object()).press = [](SceneObject&, bool) {
        throw Error("no way");
    };
    press({400, 300});
    release({400, 300});
    EXPECT_EQ(loggedLines.size(), 2) << "each failing call of the handler should be logged";
}

class DeveloperWindowDrawer : public Component {
public:
    std::function<void(DeveloperWindow&)> draw;
    int passCount = 0;

    void onDeveloperWindow(std::optional<Key> pressed) override {
        ++passCount;
        DeveloperWindow gui(pressed);
        draw(gui);
    }
};

TEST_F(EventTest, theDeveloperWindowReceivesTouchesBeforeTheGame) {
    makeButton("game", panelObject, 1);
    auto& windowDrawer = SceneObject::make("developer").add<DeveloperWindowDrawer>();
    Rect windowArea{300, 200, 200, 200};
    Vector2 scrollOffset;
    int clickCount = 0;
    float remainingHeight = 0;
    windowDrawer.draw = [&](DeveloperWindow& gui) {
        windowArea = gui.window(windowArea, "窗口", [&] {
            scrollOffset = gui.scrollView(scrollOffset, 60, [&] {
                for (int i = 0; i < 10; ++i) gui.label("line");
            });
            gui.space(5);
            remainingHeight = gui.freeSpace().y;
            clickCount += gui.button("Click", {100, 30});
        });
    };
    Input::getInstance().reportKey(Key('a'));
    runFrame();
    runFrame();
    EXPECT_EQ(windowDrawer.passCount, 3) << "one call for the key and one in each frame";
    EXPECT_EQ(remainingHeight, 200 - 24 - 12 - 65);

    press({330, 600 - 310});
    release({330, 600 - 310});
    EXPECT_EQ(clickCount, 1);
    EXPECT_THAT(recordedEvents, IsEmpty()) << "the game's button lies behind the developer window";
    press({330, 600 - 210});
    Input::getInstance().reportTouch(Input::mouseFinger, TouchPhase::moved, {340, 600 - 230});
    runFrame();
    release({340, 600 - 230});
    EXPECT_EQ(windowArea, (Rect{310, 220, 200, 200})) << "the window should follow a drag of its title";
    press({330, 600 - 290});
    Input::getInstance().reportTouch(Input::mouseFinger, TouchPhase::moved, {330, 600 - 260});
    runFrame();
    EXPECT_EQ(scrollOffset.y, 30);
    Input::getInstance().reportTouch(Input::mouseFinger, TouchPhase::moved, {330, 600 - 340});
    runFrame();
    runFrame();
    EXPECT_EQ(scrollOffset.y, 0) << "the list shouldn't scroll above its first line";
    release({330, 600 - 340});
    windowDrawer.object().destroy();
    runFrame();
    press({400, 300});
    EXPECT_THAT(recordedEvents, ElementsAre("game gained", "game down"));
}

}  // namespace
}  // namespace engine
