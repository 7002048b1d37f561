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
    /// Makes an object with a touch area of 100 x 100 pixels around `place`, which is relative to the parent.
    SceneObject& makeTouchArea(const std::string& name, SceneObject& parent, const Vector2& place = {}) {
        SceneObject& made = make(name, parent, place);
        made.add<BoxCollider>().size({100, 100, 0});
        EventListener::of(made).press = [this](SceneObject& object, bool down) {
            heard.push_back(object.name() + (down ? " down" : " up"));
        };
        EventListener::of(made).focus = [this](SceneObject& object, bool gained) {
            heard.push_back(object.name() + (gained ? " gained" : " lost"));
        };
        return made;
    }
    Picture& makeButton(const std::string& name, SceneObject& parent, int depth, const Vector2& place = {}) {
        Picture& made = makeTouchArea(name, parent, place).add<Picture>();
        made.texture(red);
        made.depth(depth);
        return made;
    }
    /// The name of the object that would get a press at this point, or "" if there is none.
    std::string pressed(const Vector2& point = {400, 300}) {
        runFrame();
        const Handle<SceneObject> object = camera.object().get<EventCamera>()->objectAt(point);
        return object ? object->name() : "";
    }

    std::vector<std::string> heard;
    SceneObject& content = panel.object();
};

TEST_F(EventTest, theTopmostWidgetReceivesThePressAndItsRelease) {
    makeButton("low", content, 1);
    makeButton("high", content, 2);
    press({400, 300});
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("high gained", "high down"));
    Input::getInstance().report(Input::mouse, TouchPhase::moved, {10, 10});
    runFrame();
    release({10, 10});
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("high up"));
    press({10, 10});
    release({10, 10});
    EXPECT_THAT(heard, ElementsAre("high lost"));
}

TEST_F(EventTest, depthAndVisibilityDecideWhichWidgetIsPressed) {
    Widget& back = makeButton("back", content, 7);
    EXPECT_EQ(pressed(), "back");
    Widget& later = makeButton("later", content, 7);
    EXPECT_EQ(pressed(), "later") << "of two at one depth the one drawn later";
    Panel& window = makePanel(root, 1);
    Widget& windowButton = makeButton("in window", window.object(), -10);
    EXPECT_EQ(pressed(), "in window");
    panel.sortingOrder = 1;
    EXPECT_EQ(pressed(), "later");

    later.alpha(0.003f);
    EXPECT_EQ(pressed(), "later");
    later.alpha(0);
    EXPECT_EQ(pressed(), "back");
    panel.clipping = Panel::Clipping::soft;
    panel.clipRegion = {200, 0, 100, 100};
    EXPECT_EQ(pressed(), "in window") << "the others are clipped away";
    windowButton.object().shown(false);
    back.object().layer(layer::standard);
    EXPECT_EQ(pressed(), "");
    EXPECT_EQ(pressed({600, 300}), "") << "nothing reaches so far";
}

TEST_F(EventTest, aColliderWithoutAWidgetLiesDirectlyBehindItsChildWidgets) {
    SceneObject& ground = makeTouchArea("ground", root.transform().object());
    root.add<Panel>().depth(0);
    panel.depth(1);
    SceneObject& list = makeTouchArea("list", content);
    makePicture(list, red, 5);
    Widget& mask = makeButton("mask", content, -10);
    EXPECT_EQ(pressed(), "list") << "above the mask, since its entries are";
    makeButton("entry", list, 5);
    EXPECT_EQ(pressed(), "entry");
    list.destroy();
    EXPECT_EQ(pressed(), "mask");
    mask.object().destroy();
    EXPECT_EQ(pressed(), "ground");
    ground.get<BoxCollider>()->enabled(false);
    EXPECT_EQ(pressed(), "");
}

TEST_F(EventTest, disabledListenersAndCollidersReceiveNoNewPress) {
    SceneObject& button = makeButton("button", content, 1).object();
    makeButton("behind", content, 0);
    button.get<EventListener>()->enabled(false);
    press({400, 300});
    release({400, 300});
    EXPECT_THAT(heard, IsEmpty()) << "it still blocks what lies behind";
    button.get<EventListener>()->enabled(true);
    press({400, 300});
    button.get<BoxCollider>()->enabled(false);
    release({400, 300});
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("button down", "button up"));
    press({400, 300});
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("behind gained", "behind down"));
    camera.object().get<EventCamera>()->enabled(false);
    release({400, 300});
    press({400, 300});
    EXPECT_THAT(heard, ElementsAre("behind up", "behind lost"));
}

TEST_F(EventTest, aButtonHiddenByItsOwnPressStillReceivesTheRelease) {
    Panel& window = makePanel(root, 5);
    SceneObject& button = makeButton("hide", window.object(), 1).object();
    EventListener::of(button).press = [&](SceneObject& object, bool isDown) {
        heard.push_back(isDown ? "down" : "up");
        object.transform().localScale(Vector3(isDown ? 1.1f : 1));
        if (isDown) window.object().shown(false);
    };
    press({400, 300});
    release({10, 10});
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("hide gained", "down", "up"));
    EXPECT_EQ(button.transform().localScale().x, 1) << "or it would come back enlarged";
    press({10, 10});
    EXPECT_THAT(heard, ElementsAre("hide lost"));
}

TEST_F(EventTest, aTouchThatMovesFarIsADragAndAnyOtherIsAClick) {
    SceneObject& button = makeTouchArea("button", content);
    EventListener& own = EventListener::of(button);
    const auto hear = [this](const std::string& what) {
        return [this, what](SceneObject& object) {
            heard.push_back(object.name() + what + std::to_string(EventListener::touch()));
        };
    };
    own.focus = {};
    own.click = hear(" click ");
    own.dragStart = hear(" drag ");
    own.dragEnd = hear(" drag end ");
    EventListener::Hooks& all = EventListener::hooks();
    all.click = hear(" any click ");
    all.dragStart = hear(" any drag ");
    all.press = [this](SceneObject&, bool down) { heard.emplace_back(down ? "any down" : "any up"); };

    press({400, 300});
    Input::getInstance().report(Input::mouse, TouchPhase::moved, {410, 300});
    runFrame();
    release({410, 300});
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("any down", "button down", "any up", "button up",
                                                      "button any click -1", "button click -1"));

    Input::getInstance().report(7, TouchPhase::began, {400, 300});
    runFrame();
    Input::getInstance().report(7, TouchPhase::moved, {400, 311});
    runFrame();
    Input::getInstance().report(7, TouchPhase::moved, {400, 300});
    runFrame();
    Input::getInstance().report(7, TouchPhase::ended, {400, 300});
    runFrame();
    EXPECT_THAT(std::exchange(heard, {}),
                ElementsAre("any down", "button down", "button any drag 0", "button drag 0",
                            "button drag end 0", "any up", "button up"));

    press({10, 10});
    release({200, 10});
    EXPECT_THAT(heard, IsEmpty()) << "nothing lies there";
    all = {};
}

TEST_F(EventTest, handlersThatPassTheFocusBackAndForthCauseNoEndlessLoop) {
    SceneObject& first = makeButton("first", content, 1, {-200, 0}).object();
    SceneObject& second = makeButton("second", content, 1, {200, 0}).object();
    for (SceneObject* const button : {&first, &second})
        EventListener::of(*button).focus = [&](SceneObject& object, bool hasFocus) {
            heard.push_back(object.name() + (hasFocus ? " gained" : " lost"));
            if (!hasFocus) focus::give(object);
        };
    focus::give(first);
    focus::give(second);
    EXPECT_EQ(focus::object(), &first) << "it doesn't let go";
    EXPECT_THAT(heard, ElementsAre("first gained", "first lost", "first gained"));
    EXPECT_THAT(logged, IsEmpty());

    EventListener::of(first).focus = [&](SceneObject&, bool) { focus::give(second); };
    EventListener::of(second).focus = [&](SceneObject&, bool) { focus::give(first); };
    focus::give(second);
    EXPECT_EQ(logged.size(), 1);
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
    EXPECT_THAT(logged, IsEmpty());
    EventListener::of(makeButton("failing", content, 1).object()).press = [](SceneObject&, bool) {
        throw Error("no way");
    };
    press({400, 300});
    release({400, 300});
    EXPECT_EQ(logged.size(), 2) << "a failure ends that call alone";
}

class Developer : public Component {
public:
    std::function<void(DeveloperWindow&)> draw;
    int passes = 0;

    void onDeveloperWindow(std::optional<Key> pressed) override {
        ++passes;
        DeveloperWindow gui(pressed);
        draw(gui);
    }
};

TEST_F(EventTest, theDeveloperWindowReceivesTouchesBeforeTheGame) {
    makeButton("game", content, 1);
    auto& developer = SceneObject::make("developer").add<Developer>();
    Rect place{300, 200, 200, 200};
    Vector2 scrolled;
    int clicks = 0;
    float room = 0;
    developer.draw = [&](DeveloperWindow& gui) {
        place = gui.window(place, "窗口", [&] {
            scrolled = gui.scrollView(scrolled, 60, [&] {
                for (int i = 0; i < 10; ++i) gui.label("line");
            });
            gui.space(5);
            room = gui.room().y;
            clicks += gui.button("Click", {100, 30});
        });
    };
    Input::getInstance().report(Key('a'));
    runFrame();
    runFrame();
    EXPECT_EQ(developer.passes, 3) << "one for the key, one in each frame";
    EXPECT_EQ(room, 200 - 24 - 12 - 65);

    press({330, 600 - 310});
    release({330, 600 - 310});
    EXPECT_EQ(clicks, 1);
    EXPECT_THAT(heard, IsEmpty()) << "the game's button lies behind it";
    press({330, 600 - 210});
    Input::getInstance().report(Input::mouse, TouchPhase::moved, {340, 600 - 230});
    runFrame();
    release({340, 600 - 230});
    EXPECT_EQ(place, (Rect{310, 220, 200, 200})) << "dragged by its title";
    press({330, 600 - 290});
    Input::getInstance().report(Input::mouse, TouchPhase::moved, {330, 600 - 260});
    runFrame();
    EXPECT_EQ(scrolled.y, 30);
    Input::getInstance().report(Input::mouse, TouchPhase::moved, {330, 600 - 340});
    runFrame();
    runFrame();
    EXPECT_EQ(scrolled.y, 0) << "there is nothing above the first line";
    release({330, 600 - 340});
    developer.object().destroy();
    runFrame();
    press({400, 300});
    EXPECT_THAT(heard, ElementsAre("game gained", "game down"));
}

}  // namespace
}  // namespace engine
