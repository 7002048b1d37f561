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
    Recorder& recorder = object.add<Recorder>();
    EXPECT_THAT(Recorder::takeRecordedCallbacks(), ElementsAre("created", "enabled"));
    runFrame();
    EXPECT_THAT(Recorder::takeRecordedCallbacks(),
                ElementsAre("started", "fixed step", "update", "late update", "developer window"));

    // When an object is hidden and shown within a frame, its components get "disabled" and "enabled", but not
    // "started" again.
    object.shown(false);
    object.shown(true);
    recorder.enabled(false);
    EXPECT_FALSE(recorder.isLive());
    runFrame();
    EXPECT_THAT(Recorder::takeRecordedCallbacks(), ElementsAre("disabled", "enabled", "disabled"));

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
    EXPECT_THAT(Recorder::takeRecordedCallbacks(),
                ElementsAre("paused", "resumed", "enabled", "disabled", "destroyed"));
}

TEST_F(ComponentTest, componentThatDisablesItselfWhenCreatedGetsNoCallbacks) {
    struct SelfDisablingComponent : Recorder {
        void onCreated() override { enabled(false); }
    };
    SelfDisablingComponent& component = SceneObject::make("object").add<SelfDisablingComponent>();
    runFrame();
    EXPECT_THAT(Recorder::takeRecordedCallbacks(), ElementsAre());
    component.enabled(true);
    runFrame();
    EXPECT_THAT(Recorder::takeRecordedCallbacks(),
                ElementsAre("enabled", "started", "fixed step", "update", "late update", "developer window"));
}

TEST_F(ComponentTest, componentsAreNotifiedOnceWhenTheApplicationQuits) {
    SceneObject::make("object").add<Recorder>().enabled(false);
    Application::getInstance().quit();
    runFrame();
    runFrame();
    EXPECT_THAT(Recorder::takeRecordedCallbacks(), ElementsAre("created", "enabled", "disabled", "quit"));
}

TEST_F(ComponentTest, quittingTheApplicationInACallbackStillNotifiesOtherComponents) {
    SceneObject::make("object").add<Recorder>();
    SceneObject& door = SceneObject::make("door");
    door.add<Recorder>();
    runFrame();
    Recorder::takeRecordedCallbacks();
    Recorder::reaction = [](Recorder&, const std::string& step) {
        if (step == "destroyed") Application::getInstance().quit();
    };
    door.destroy();
    runFrame();
    Recorder::reaction = nullptr;
    EXPECT_EQ(Recorder::takeRecordedCallbacks().back(), "quit");
}

class EmptyReferenceResolver : public ReferenceResolver {
    Tracked* find(std::string_view, Filter) const override { return nullptr; }
};

TEST_F(ComponentTest, componentMayDestroyAnythingInAnyCallback) {
    const struct {
        std::string name;
        std::function<void(Recorder& self, SceneObject& neighbour)> destroy;
    } ways[] = {
        {"itself", [](Recorder& self, SceneObject&) { self.destroy(); }},
        {"itself at once", [](Recorder& self, SceneObject&) { self.destroyNow(); }},
        {"its object", [](Recorder& self, SceneObject&) { self.object().destroy(); }},
        {"its object at once", [](Recorder& self, SceneObject&) { self.object().destroyNow(); }},
        {"its neighbour", [](Recorder&, SceneObject& neighbour) { neighbour.destroy(); }},
        {"its neighbour at once", [](Recorder&, SceneObject& neighbour) { neighbour.destroyNow(); }},
        {"its scene",
         [](Recorder& self, SceneObject&) { Scenes::getInstance().unload(*self.object().scene()); }},
        {"all scenes",
         [](Recorder&, SceneObject&) {
             Scenes::getInstance().loadAsOnlyScene("empty", Json::read(R"({"objects": [{"name": "next"}]})"),
                                                   EmptyReferenceResolver());
         }},
        {"its object, to build it anew",
         [](Recorder& self, SceneObject&) {
             self.object().destroy();
             self.object().add<Recorder>();
             SceneObject::make("new", self.object()).add<Recorder>();
         }},
    };
    const std::string steps[] = {"created",    "enabled", "disabled",    "started",
                                 "fixed step", "update",  "late update", "developer window",
                                 "paused",     "resumed", "destroyed"};
    Application& application = Application::getInstance();
    for (const auto& way : ways) {
        for (const std::string& step : steps) {
            SCOPED_TRACE(step + " destroys " + way.name);
            const Handle<SceneObject> neighbours[] = {SceneObject::make("before"),
                                                      SceneObject::make("after")};
            for (const auto& neighbour : neighbours) neighbour->add<Recorder>();
            int reactions = 0;
            Recorder::reaction = [&](Recorder& self, const std::string& now) {
                EXPECT_TRUE(!self.isDestroyed() || now == "disabled" || now == "destroyed") << now;
                if (now != step || self.object().name() != "object") return;
                ++reactions;
                for (const auto& neighbour : neighbours)
                    if (neighbour) way.destroy(self, *neighbour);
                // A destroyed object can still be used until the callback returns.
                EXPECT_EQ(self.object().name(), "object");
                self.transform().localPosition({1, 2, 3});
                if (!self.object().isDestroyed()) return;
                for (const bool show : {false, true}) self.object().shown(show);
                EXPECT_FALSE(self.object().isLive());
            };
            const Handle<SceneObject> object = SceneObject::make("object", neighbours[0]);
            for (int i = 0; i < 3 && object; ++i) object->add<Recorder>();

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

            Recorder::reaction = nullptr;
            for (Scene& scene : scenes.loaded()) scenes.unload(scene);
            runFrame();
            EXPECT_TRUE(scenes.collect<Recorder>(Take::liveAndHidden).empty());
            EXPECT_FALSE(scenes.find("next"));
        }
    }
    EXPECT_THAT(logged, ElementsAre());
}

TEST_F(ComponentTest, exceptionsInOneComponentDoNotStopTheOthers) {
    struct Failing : Component {
        void onStarted() override { throw Error("no start"); }
        void onUpdate() override { throw Error("frame {}", ++frames); }
        int frames = 0;
    };
    SceneObject& object = SceneObject::make("lamp");
    object.add<Failing>();
    object.add<Recorder>();
    runFrame();
    runFrame();
    EXPECT_THAT(Recorder::takeRecordedCallbacks(), testing::Contains("update").Times(2));
    EXPECT_THAT(logged, ElementsAre(HasSubstr("no start"), HasSubstr("frame 1"), HasSubstr("frame 2")));
    EXPECT_THAT(logged[1], AllOf(HasSubstr("Failing"), HasSubstr("lamp")));
}

/// In each update, this component hides the object of one Spawner, shows the object of another, and adds a
/// new Spawner until there are 50.
class Spawner : public Component {
public:
    static inline std::vector<Handle<Spawner>> all;
    static inline int calls = 0;

protected:
    void onCreated() override { all.push_back(this); }
    void onUpdate() override {
        ++calls;
        all[calls % all.size()]->object().shown(false);
        all[(calls + 2) % all.size()]->object().shown(true);
        if (all.size() < 50) SceneObject::make("juggler").add<Spawner>();
    }
};

TEST_F(ComponentTest, componentsCanBeAddedAndHiddenDuringAnUpdate) {
    for (int i = 0; i < 5; ++i) SceneObject::make("juggler").add<Spawner>();
    for (int i = 0; i < 30; ++i) runFrame();
    EXPECT_EQ(Spawner::all.size(), 50u);

    for (const auto& spawner : Spawner::all) spawner->object().shown(true);
    Spawner::calls = 0;
    runFrame();
    const int before = Spawner::calls;
    EXPECT_GT(before, 0);
    EXPECT_LE(before, 50) << "nobody is called twice in a frame";
}

TEST_F(ComponentTest, delayedCallsOfAComponentFollowTheGameTime) {
    struct Waiting : Component {
        void once() { calls.push_back("once"); }
        void again() { calls.push_back("again"); }
        void cancelled() { calls.push_back("cancelled"); }
        std::vector<std::string> calls;
    };
    Waiting& waiting = SceneObject::make("object").add<Waiting>();
    waiting.callLater(0.045f, &Waiting::once);
    waiting.callRepeatedly(0.01f, 0.03f, &Waiting::again);
    waiting.callLater(0.01f, &Waiting::cancelled);
    waiting.cancelCalls(&Waiting::cancelled);
    for (int i = 0; i < 5; ++i) runFrame(0.02);  // frames at 0.02, 0.04, 0.06, 0.08 and 0.1 s
    EXPECT_THAT(waiting.calls, ElementsAre("again", "again", "once", "again", "again"));

    Clock::getInstance().timeScale(0);
    runFrame(1);
    EXPECT_EQ(waiting.calls.size(), 5u);
    Clock::getInstance().timeScale(1);
    waiting.cancelCalls(&Waiting::again);

    runFrame(30 * 24 * 3600.0);
    waiting.calls.clear();
    waiting.callLater(0.045f, &Waiting::once);
    for (int i = 0; i < 2; ++i) runFrame(0.02);
    EXPECT_THAT(waiting.calls, ElementsAre()) << "not earlier after a month, either";
    runFrame(0.02);
    EXPECT_THAT(waiting.calls, ElementsAre("once"));
    waiting.destroy();
    runFrame(1);
}

}  // namespace
}  // namespace engine
