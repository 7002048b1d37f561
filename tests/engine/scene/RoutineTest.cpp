#include "engine/core/Error.h"
#include "tests/engine/scene/SceneTest.h"

#include <functional>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct Request {
    bool isDone() const {
        if (isBroken) throw Error("broken request");
        return hasFinished;
    }
    bool hasFinished = false;
    bool isBroken = false;
};

/// A local variable of a routine. Its destructor adds a line to `notes`.
struct ScopeRecorder {
    explicit ScopeRecorder(std::vector<std::string>& notes, std::string name)
        : notes(notes), name(std::move(name)) {}
    ScopeRecorder(const ScopeRecorder&) = delete;
    ~ScopeRecorder() { notes.push_back(name + " gone"); }
    std::vector<std::string>& notes;
    std::string name;
};

class RoutineOwner : public Component {
public:
    std::vector<std::string> notes;
    std::shared_ptr<Request> request = std::make_shared<Request>();
    wait::Seconds pause = seconds(0.1f);
    int destroyedCount = 0;

    Routine waitForFrameThenSecondsThenRequest() {
        notes.push_back("begun");
        co_await nextFrame();
        notes.push_back("next frame");
        for (int i = 0; i < 2; ++i) co_await pause;
        notes.push_back("seconds");
        const auto awaitedRequest = request;
        co_await awaitedRequest;
        notes.push_back("request");
    }

    Routine load(std::string name, int frames) {
        const ScopeRecorder scopeRecorder(notes, name);
        for (int i = 0; i < frames; ++i) co_await nextFrame();
        notes.push_back(name + " loaded");
        if (name == "broken") throw Error("no {}", name);
    }

    Routine loadAll(std::string prefix) {
        const ScopeRecorder scopeRecorder(notes, prefix);
        co_await load(prefix + " one", 0);
        co_await load(prefix + " two that has a longer name", 2);
        try {
            co_await load("broken", 1);
        } catch (const Error& error) {
            notes.push_back(error.what());
        }
        notes.push_back("all loaded");
    }

    Routine waitFor(Routine awaitedRoutine) {
        co_await awaitedRoutine;
        notes.push_back("other is done");
    }

    Routine waitForRequest(bool swallowsError) {
        const auto awaitedRequest = request;
        try {
            co_await awaitedRequest;
        } catch (const Error& error) {
            notes.push_back(error.what());
            if (!swallowsError) throw;
        }
        co_await nextFrame();
        notes.push_back("went on");
    }

    /// Waits in an inner routine. When the routine ends, the destructor of a local variable calls the
    /// function.
    Routine callWhenRoutineEnds(std::function<void()> function) {
        const std::shared_ptr<void> scopeGuard(nullptr, [function](void*) { function(); });
        co_await holdWhileWaiting(scopeGuard);
    }
    Routine holdWhileWaiting(std::shared_ptr<void>) { co_await seconds(1000); }

    Routine callBetweenWaits(std::function<void()> function) {
        const ScopeRecorder scopeRecorder(notes, "caller");
        co_await callInInnerRoutine(function);
        notes.push_back("never");
    }
    Routine callInInnerRoutine(std::function<void()> function) {
        const ScopeRecorder scopeRecorder(notes, "part");
        co_await nextFrame();
        function();
        notes.push_back("function finished");
        co_await nextFrame();
        notes.push_back("never");
    }

    std::vector<std::string> takeRecordedNotes() { return std::exchange(notes, {}); }

protected:
    void onMarkedDestroyed() override { ++destroyedCount; }
};

class RoutineTest : public SceneTest {
protected:
    RoutineOwner& routineOwner = SceneObject::make("boot").add<RoutineOwner>();
};

TEST_F(RoutineTest, routineCanWaitForFramesSecondsAndRequests) {
    const Routine routine = routineOwner.run(routineOwner.waitForFrameThenSecondsThenRequest());
    runFrame(0.06);
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("begun", "next frame"));
    for (int i = 0; i < 3; ++i) runFrame(0.06);
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre());
    runFrame(0.06);
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("seconds"));

    runFrame(1);
    EXPECT_FALSE(routine.isDone());
    routineOwner.request->hasFinished = true;
    runFrame();
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("request"));
    EXPECT_TRUE(routine.isDone());
}

TEST_F(RoutineTest, routineWaitsForOtherRoutinesAndReceivesTheirExceptions) {
    const Routine loadingRoutine = routineOwner.run(routineOwner.loadAll("texts"));
    routineOwner.run(routineOwner.waitFor(loadingRoutine));
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("texts one loaded", "texts one gone"));
    runFrame();
    runFrame();
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("texts two that has a longer name loaded",
                                                              "texts two that has a longer name gone"));
    runFrame();
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("broken loaded", "broken gone", "no broken",
                                                              "all loaded", "texts gone", "other is done"));
    EXPECT_THAT(loggedLines, ElementsAre());

    routineOwner.run(routineOwner.load("broken", 1));
    runFrame();
    EXPECT_THAT(loggedLines, ElementsAre(AllOf(HasSubstr("no broken"), HasSubstr("boot"))));
}

TEST_F(RoutineTest, routineReceivesTheExceptionOfTheRequestItWaitsFor) {
    routineOwner.run(routineOwner.waitForRequest(true));
    routineOwner.run(routineOwner.waitForRequest(false));
    routineOwner.request->isBroken = true;
    runFrame();
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("broken request", "broken request"));
    EXPECT_THAT(loggedLines, ElementsAre(AllOf(HasSubstr("broken request"), HasSubstr("boot"))));
    runFrame();
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("went on"));
}

TEST_F(RoutineTest, routineWaitsTheExactTimeEvenAfterTheGameHasRunForAMonth) {
    runFrame(30 * 24 * 3600.0);
    // The routine waits for a frame, and then twice for 0.1 s.
    const Routine routine = routineOwner.run(routineOwner.waitForFrameThenSecondsThenRequest());
    for (int i = 0; i < 10; ++i) runFrame(0.02);
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("begun", "next frame"));
    runFrame(0.02);
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("seconds"));
}

TEST_F(RoutineTest, routinePausesWhileItsObjectIsHiddenAndEndsWithItsComponent) {
    Routine stoppedRoutine = routineOwner.run(routineOwner.load("stopped", 1));
    routineOwner.run(routineOwner.load("kept", 1));
    routineOwner.object().shown(false);
    runFrame();
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre());
    stoppedRoutine.stop();
    EXPECT_TRUE(stoppedRoutine.isDone());
    routineOwner.object().shown(true);
    routineOwner.enabled(false);
    runFrame();
    EXPECT_THAT(routineOwner.takeRecordedNotes(), ElementsAre("stopped gone", "kept loaded", "kept gone"));

    const Routine routine = routineOwner.run(routineOwner.loadAll("texts"));
    std::vector<std::string>& notes = routineOwner.notes;
    notes.clear();
    routineOwner.destroy();
    EXPECT_THAT(notes, ElementsAre("texts two that has a longer name gone", "texts gone"));
    runFrame();
    EXPECT_TRUE(routine.isDone());
}

TEST_F(RoutineTest, routineThatStopsItselfRunsUntilItsNextWait) {
    const Handle<RoutineOwner> ownerHandle = routineOwner;
    Routine routine;
    const std::function<void()> actionsThatEndTheRoutine[] = {
        [&] { routine.stop(); },
        [&] { routineOwner.destroy(); },
    };
    for (const auto& endRoutine : actionsThatEndTheRoutine) {
        routine = routineOwner.run(routineOwner.callBetweenWaits(endRoutine));
        std::vector<std::string> notes;
        VoidCallback copyNotes = [&] { notes = routineOwner.notes; };
        Frame::getInstance().addCallback(FrameMoment::end, copyNotes);
        runFrame();
        Frame::getInstance().removeCallback(FrameMoment::end, copyNotes);
        EXPECT_THAT(notes, ElementsAre("function finished", "part gone", "caller gone"));
        if (ownerHandle) routineOwner.takeRecordedNotes();
    }
}

/// The destructor of a local variable may do anything, for example close a window or stop a download.
TEST_F(RoutineTest, destructorsInAnEndingRoutineMayCreateAndDestroyObjects) {
    Routine routine;
    Handle<RoutineOwner> owner;
    const std::function<void()> actionsThatEndTheRoutine[] = {
        [&] { routine.stop(); },
        [&] { owner->destroy(); },
        [&] { owner->object().destroy(); },
        [&] { owner->object().destroyNow(); },
    };
    const std::function<void(RoutineOwner&)> reactions[] = {
        [&](RoutineOwner&) { routine.stop(); },
        [&](RoutineOwner&) { routine = {}; },
        [](RoutineOwner& component) { component.destroyNow(); },
        [](RoutineOwner& component) { component.object().destroyNow(); },
        [](RoutineOwner& component) {
            for (int i = 0; i < 20; ++i) {
                RoutineOwner& addedOwner = component.object().add<RoutineOwner>();
                addedOwner.run(addedOwner.load("late", 1));
                SceneObject::make("below", component.object()).add<RoutineOwner>();
            }
        },
    };
    for (const auto& endRoutine : actionsThatEndTheRoutine) {
        for (const auto& react : reactions) {
            const Handle<SceneObject> window = SceneObject::make("window");
            RoutineOwner& waitingOwner = window->add<RoutineOwner>();
            owner = waitingOwner;
            int endCount = 0;
            routine = waitingOwner.run(waitingOwner.callWhenRoutineEnds([&] {
                ++endCount;
                react(waitingOwner);
            }));
            RoutineOwner& neighbour = window->add<RoutineOwner>();
            neighbour.run(neighbour.load("neighbour", 5));
            endRoutine();
            EXPECT_EQ(endCount, 1);
            EXPECT_TRUE(routine.isDone());
            destroy(window);
            EXPECT_EQ(waitingOwner.destroyedCount, 1);
            runFrame();
            EXPECT_FALSE(scenes.find("window"));
            EXPECT_FALSE(scenes.find("below"));
        }
    }
    EXPECT_THAT(loggedLines, ElementsAre());
}

}  // namespace
}  // namespace engine
