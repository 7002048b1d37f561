#include "engine/app/Application.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "tests/engine/scene/SceneTest.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

using ComponentTest = SceneTest;

TEST_F(ComponentTest, componentCallbacksAreCalledInOrder) {
    SceneObject& object = SceneObject::make("object");
    CallbackRecorder& recorder = object.add<CallbackRecorder>();
    EXPECT_THAT(CallbackRecorder::takeRecordedCallbacks(), ElementsAre("created", "enabled"));
    runFrame();
    EXPECT_THAT(CallbackRecorder::takeRecordedCallbacks(),
                ElementsAre("started", "fixed step", "update", "late update", "developer window"));

    // When an object is hidden and shown within a frame, its components get "disabled" and "enabled", but not
    // "started" again.
    object.shown(false);
    object.shown(true);
    recorder.enabled(false);
    EXPECT_FALSE(recorder.isLive());
    runFrame();
    EXPECT_THAT(CallbackRecorder::takeRecordedCallbacks(), ElementsAre("disabled", "enabled", "disabled"));

    // A disabled component gets "paused" and "resumed", too.
    Application& application = Application::getInstance();
    application.isPaused = true;
    runFrame();
    application.isPaused = false;
    runFrame();
    recorder.enabled(true);
    recorder.destroy();
    application.quit();
    runFrame();
    EXPECT_THAT(CallbackRecorder::takeRecordedCallbacks(),
                ElementsAre("paused", "resumed", "enabled", "disabled", "destroyed"));
}

TEST_F(ComponentTest, componentThatDisablesItselfWhenCreatedGetsNoCallbacks) {
    struct SelfDisablingComponent : CallbackRecorder {
        void onCreated() override { enabled(false); }
    };
    SelfDisablingComponent& component = SceneObject::make("object").add<SelfDisablingComponent>();
    runFrame();
    EXPECT_THAT(CallbackRecorder::takeRecordedCallbacks(), ElementsAre());
    component.enabled(true);
    runFrame();
    EXPECT_THAT(CallbackRecorder::takeRecordedCallbacks(),
                ElementsAre("enabled", "started", "fixed step", "update", "late update", "developer window"));
}

TEST_F(ComponentTest, componentsAreNotifiedOnceWhenTheApplicationQuits) {
    SceneObject::make("object").add<CallbackRecorder>().enabled(false);
    Application::getInstance().quit();
    runFrame();
    runFrame();
    EXPECT_THAT(CallbackRecorder::takeRecordedCallbacks(),
                ElementsAre("created", "enabled", "disabled", "quit"));
}

TEST_F(ComponentTest, quittingTheApplicationInACallbackStillNotifiesOtherComponents) {
    SceneObject::make("object").add<CallbackRecorder>();
    SceneObject& door = SceneObject::make("door");
    door.add<CallbackRecorder>();
    runFrame();
    CallbackRecorder::takeRecordedCallbacks();
    CallbackRecorder::reaction = [](CallbackRecorder&, const std::string& callbackName) {
        if (callbackName == "destroyed") Application::getInstance().quit();
    };
    door.destroy();
    runFrame();
    CallbackRecorder::reaction = nullptr;
    EXPECT_EQ(CallbackRecorder::takeRecordedCallbacks().back(), "quit");
}

class EmptyReferenceResolver : public ReferenceResolver {
    Tracked* find(std::string_view, Filter) const override { return nullptr; }
};

TEST_F(ComponentTest, componentMayDestroyAnythingInAnyCallback) {
    const struct {
        std::string name;
        std::function<void(CallbackRecorder& self, SceneObject& neighbour)> destroy;
    } destroyCases[] = {
        {"itself", [](CallbackRecorder& self, SceneObject&) { self.destroy(); }},
        {"itself at once", [](CallbackRecorder& self, SceneObject&) { self.destroyNow(); }},
        {"its object", [](CallbackRecorder& self, SceneObject&) { self.object().destroy(); }},
        {"its object at once", [](CallbackRecorder& self, SceneObject&) { self.object().destroyNow(); }},
        {"its neighbour", [](CallbackRecorder&, SceneObject& neighbour) { neighbour.destroy(); }},
        {"its neighbour at once", [](CallbackRecorder&, SceneObject& neighbour) { neighbour.destroyNow(); }},
        {"its scene",
         [](CallbackRecorder& self, SceneObject&) { Scenes::getInstance().unload(*self.object().scene()); }},
        {"all scenes",
         [](CallbackRecorder&, SceneObject&) {
             Scenes::getInstance().loadAsOnlyScene("empty", Json::read(R"({"objects": [{"name": "next"}]})"),
                                                   EmptyReferenceResolver());
         }},
        {"its object, to build it anew",
         [](CallbackRecorder& self, SceneObject&) {
             self.object().destroy();
             self.object().add<CallbackRecorder>();
             SceneObject::make("new", self.object()).add<CallbackRecorder>();
         }},
    };
    const std::string callbackNames[] = {"created",    "enabled", "disabled",    "started",
                                         "fixed step", "update",  "late update", "developer window",
                                         "paused",     "resumed", "destroyed"};
    Application& application = Application::getInstance();
    for (const auto& destroyCase : destroyCases) {
        for (const std::string& callbackName : callbackNames) {
            SCOPED_TRACE(callbackName + " callback destroys " + destroyCase.name);
            const Handle<SceneObject> neighbours[] = {SceneObject::make("before"),
                                                      SceneObject::make("after")};
            for (const auto& neighbour : neighbours) neighbour->add<CallbackRecorder>();
            int reactions = 0;
            CallbackRecorder::reaction = [&](CallbackRecorder& self, const std::string& currentCallback) {
                EXPECT_TRUE(!self.isDestroyed() || currentCallback == "disabled" ||
                            currentCallback == "destroyed")
                    << currentCallback;
                if (currentCallback != callbackName || self.object().name() != "object") return;
                ++reactions;
                for (const auto& neighbour : neighbours)
                    if (neighbour) destroyCase.destroy(self, *neighbour);
                // A destroyed object can still be used until the callback returns.
                EXPECT_EQ(self.object().name(), "object");
                self.transform().localPosition({1, 2, 3});
                if (!self.object().isDestroyed()) return;
                for (const bool show : {false, true}) self.object().shown(show);
                EXPECT_FALSE(self.object().isLive());
            };
            const Handle<SceneObject> object = SceneObject::make("object", neighbours[0]);
            for (int i = 0; i < 3 && object; ++i) object->add<CallbackRecorder>();

            runFrame();
            for (const bool isPaused : {true, false}) {
                application.isPaused = isPaused;
                runFrame();
            }
            if (object) object->shown(false);
            if (object) object->shown(true);
            runFrame();
            destroy(object);
            runFrame();
            EXPECT_FALSE(object);
            EXPECT_GT(reactions, 0);

            CallbackRecorder::reaction = nullptr;
            for (Scene& scene : scenes.loaded()) scenes.unload(scene);
            runFrame();
            EXPECT_TRUE(scenes.collect<CallbackRecorder>(SearchScope::liveAndHidden).empty());
            EXPECT_FALSE(scenes.find("next"));
        }
    }
    EXPECT_THAT(loggedLines, ElementsAre());
}

TEST_F(ComponentTest, exceptionsInOneComponentDoNotStopTheOthers) {
    struct FailingComponent : Component {
        void onStarted() override { throw Error("no start"); }
        void onUpdate() override { throw Error("frame {}", ++frames); }
        int frames = 0;
    };
    SceneObject& object = SceneObject::make("lamp");
    object.add<FailingComponent>();
    object.add<CallbackRecorder>();
    runFrame();
    runFrame();
    EXPECT_THAT(CallbackRecorder::takeRecordedCallbacks(), testing::Contains("update").Times(2));
    EXPECT_THAT(loggedLines, ElementsAre(HasSubstr("no start"), HasSubstr("frame 1"), HasSubstr("frame 2")));
    EXPECT_THAT(loggedLines[1], AllOf(HasSubstr("Failing"), HasSubstr("lamp")));
}

/// In each update, this component hides the object of one Spawner, shows the object of another, and adds a
/// new Spawner until there are 50.
class Spawner : public Component {
public:
    static inline std::vector<Handle<Spawner>> all;
    static inline int updateCount = 0;

protected:
    void onCreated() override { all.push_back(this); }
    void onUpdate() override {
        ++updateCount;
        all[updateCount % all.size()]->object().shown(false);
        all[(updateCount + 2) % all.size()]->object().shown(true);
        if (all.size() < 50) SceneObject::make("juggler").add<Spawner>();
    }
};

TEST_F(ComponentTest, componentsCanBeAddedAndHiddenDuringAnUpdate) {
    for (int i = 0; i < 5; ++i) SceneObject::make("juggler").add<Spawner>();
    for (int i = 0; i < 30; ++i) runFrame();
    EXPECT_EQ(Spawner::all.size(), 50u);

    for (const auto& spawner : Spawner::all) spawner->object().shown(true);
    Spawner::updateCount = 0;
    runFrame();
    const int updatesInOneFrame = Spawner::updateCount;
    EXPECT_GT(updatesInOneFrame, 0);
    EXPECT_LE(updatesInOneFrame, 50) << "no component may be updated twice in a frame";
}

TEST_F(ComponentTest, delayedCallsOfAComponentFollowTheGameTime) {
    struct DelayedCallTarget : Component {
        void once() { calls.push_back("once"); }
        void again() { calls.push_back("again"); }
        void cancelled() { calls.push_back("cancelled"); }
        std::vector<std::string> calls;
    };
    DelayedCallTarget& target = SceneObject::make("object").add<DelayedCallTarget>();
    target.callLater(0.045f, &DelayedCallTarget::once);
    target.callRepeatedly(0.01f, 0.03f, &DelayedCallTarget::again);
    target.callLater(0.01f, &DelayedCallTarget::cancelled);
    target.cancelCalls(&DelayedCallTarget::cancelled);
    for (int i = 0; i < 5; ++i) runFrame(0.02);  // frames at 0.02, 0.04, 0.06, 0.08 and 0.1 s
    EXPECT_THAT(target.calls, ElementsAre("again", "again", "once", "again", "again"));

    Clock::getInstance().timeScale(0);
    runFrame(1);
    EXPECT_EQ(target.calls.size(), 5u);
    Clock::getInstance().timeScale(1);
    target.cancelCalls(&DelayedCallTarget::again);

    runFrame(30 * 24 * 3600.0);
    target.calls.clear();
    target.callLater(0.045f, &DelayedCallTarget::once);
    for (int i = 0; i < 2; ++i) runFrame(0.02);
    EXPECT_THAT(target.calls, ElementsAre())
        << "after a month of game time, a delayed call must still not come too early";
    runFrame(0.02);
    EXPECT_THAT(target.calls, ElementsAre("once"));
    target.destroy();
    runFrame(1);
}

}  // namespace
}  // namespace engine
