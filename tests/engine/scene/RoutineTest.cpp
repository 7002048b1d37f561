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
        return done;
    }
    bool done = false;
    bool isBroken = false;
};

/// A local variable of a routine. Its destructor adds a line to `notes`.
struct Local {
    explicit Local(std::vector<std::string>& notes, std::string name) : notes(notes), name(std::move(name)) {}
    Local(const Local&) = delete;
    ~Local() { notes.push_back(name + " gone"); }
    std::vector<std::string>& notes;
    std::string name;
};

class Boot : public Component {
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
        const auto mine = request;
        co_await mine;
        notes.push_back("request");
    }

    Routine load(std::string name, int frames) {
        const Local local(notes, name);
        for (int i = 0; i < frames; ++i) co_await nextFrame();
        notes.push_back(name + " loaded");
        if (name == "broken") throw Error("no {}", name);
    }

    Routine loadAll(std::string prefix) {
        const Local local(notes, prefix);
        co_await load(prefix + " one", 0);
        co_await load(prefix + " two that has a longer name", 2);
        try {
            co_await load("broken", 1);
        } catch (const Error& error) {
            notes.push_back(error.what());
        }
        notes.push_back("all loaded");
    }

    Routine waitFor(Routine other) {
        co_await other;
        notes.push_back("other is done");
    }

    Routine waitForRequest(bool catches) {
        const auto mine = request;
        try {
            co_await mine;
        } catch (const Error& error) {
            notes.push_back(error.what());
            if (!catches) throw;
        }
        co_await nextFrame();
        notes.push_back("went on");
    }

    /// Waits in an inner routine. When the routine ends, the destructor of a local variable calls the
    /// function.
    Routine callWhenRoutineEnds(std::function<void()> function) {
        const std::shared_ptr<void> end(nullptr, [function](void*) { function(); });
        co_await keep(end);
    }
    Routine keep(std::shared_ptr<void>) { co_await seconds(1000); }

    Routine callBetweenWaits(std::function<void()> function) {
        const Local local(notes, "caller");
        co_await part(function);
        notes.push_back("never");
    }
    Routine part(std::function<void()> function) {
        const Local local(notes, "part");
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
    Boot& boot = SceneObject::make("boot").add<Boot>();
};

TEST_F(RoutineTest, routineCanWaitForFramesSecondsAndRequests) {
    const Routine routine = boot.run(boot.waitForFrameThenSecondsThenRequest());
    runFrame(0.06);
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("begun", "next frame"));
    for (int i = 0; i < 3; ++i) runFrame(0.06);
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre());
    runFrame(0.06);
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("seconds"));

    runFrame(1);
    EXPECT_FALSE(routine.isDone());
    boot.request->done = true;
    runFrame();
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("request"));
    EXPECT_TRUE(routine.isDone());
}

TEST_F(RoutineTest, routineWaitsForOtherRoutinesAndReceivesTheirExceptions) {
    const Routine all = boot.run(boot.loadAll("texts"));
    boot.run(boot.waitFor(all));
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("texts one loaded", "texts one gone"));
    runFrame();
    runFrame();
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("texts two that has a longer name loaded",
                                                      "texts two that has a longer name gone"));
    runFrame();
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("broken loaded", "broken gone", "no broken",
                                                      "all loaded", "texts gone", "other is done"));
    EXPECT_THAT(logged, ElementsAre());

    boot.run(boot.load("broken", 1));
    runFrame();
    EXPECT_THAT(logged, ElementsAre(AllOf(HasSubstr("no broken"), HasSubstr("boot"))));
}

TEST_F(RoutineTest, routineReceivesTheExceptionOfTheRequestItWaitsFor) {
    boot.run(boot.waitForRequest(true));
    boot.run(boot.waitForRequest(false));
    boot.request->isBroken = true;
    runFrame();
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("broken request", "broken request"));
    EXPECT_THAT(logged, ElementsAre(AllOf(HasSubstr("broken request"), HasSubstr("boot"))));
    runFrame();
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("went on"));
}

TEST_F(RoutineTest, routineWaitsTheExactTimeEvenAfterTheGameHasRunForAMonth) {
    runFrame(30 * 24 * 3600.0);
    // The routine waits for a frame, and then twice for 0.1 s.
    const Routine routine = boot.run(boot.waitForFrameThenSecondsThenRequest());
    for (int i = 0; i < 10; ++i) runFrame(0.02);
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("begun", "next frame"));
    runFrame(0.02);
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("seconds"));
}

TEST_F(RoutineTest, routinePausesWhileItsObjectIsHiddenAndEndsWithItsComponent) {
    Routine stopped = boot.run(boot.load("stopped", 1));
    boot.run(boot.load("kept", 1));
    boot.object().shown(false);
    runFrame();
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre());
    stopped.stop();
    EXPECT_TRUE(stopped.isDone());
    boot.object().shown(true);
    boot.enabled(false);
    runFrame();
    EXPECT_THAT(boot.takeRecordedNotes(), ElementsAre("stopped gone", "kept loaded", "kept gone"));

    const Routine routine = boot.run(boot.loadAll("texts"));
    std::vector<std::string>& notes = boot.notes;
    notes.clear();
    boot.destroy();
    EXPECT_THAT(notes, ElementsAre("texts two that has a longer name gone", "texts gone"));
    runFrame();
    EXPECT_TRUE(routine.isDone());
}

TEST_F(RoutineTest, routineThatStopsItselfRunsUntilItsNextWait) {
    const Handle<Boot> kept = boot;
    Routine routine;
    const std::function<void()> ways[] = {
        [&] { routine.stop(); },
        [&] { boot.destroy(); },
    };
    for (const auto& way : ways) {
        routine = boot.run(boot.callBetweenWaits(way));
        std::vector<std::string> notes;
        VoidCallback look = [&] { notes = boot.notes; };
        Frame::getInstance().at(FrameMoment::end, look);
        runFrame();
        Frame::getInstance().remove(FrameMoment::end, look);
        EXPECT_THAT(notes, ElementsAre("function finished", "part gone", "caller gone"));
        if (kept) boot.takeRecordedNotes();
    }
}

/// The destructor of a local variable may do anything, for example close a window or stop a download.
TEST_F(RoutineTest, destructorsInAnEndingRoutineMayCreateAndDestroyObjects) {
    Routine routine;
    Handle<Boot> owner;
    const std::function<void()> actionsThatEndTheRoutine[] = {
        [&] { routine.stop(); },
        [&] { owner->destroy(); },
        [&] { owner->object().destroy(); },
        [&] { owner->object().destroyNow(); },
    };
    const std::function<void(Boot&)> reactions[] = {
        [&](Boot&) { routine.stop(); },
        [&](Boot&) { routine = {}; },
        [](Boot& boot) { boot.destroyNow(); },
        [](Boot& boot) { boot.object().destroyNow(); },
        [](Boot& boot) {
            for (int i = 0; i < 20; ++i) {
                Boot& added = boot.object().add<Boot>();
                added.run(added.load("late", 1));
                SceneObject::make("below", boot.object()).add<Boot>();
            }
        },
    };
    for (const auto& end : actionsThatEndTheRoutine) {
        for (const auto& react : reactions) {
            const Handle<SceneObject> window = SceneObject::make("window");
            Boot& waiting = window->add<Boot>();
            owner = waiting;
            int ends = 0;
            routine = waiting.run(waiting.callWhenRoutineEnds([&] {
                ++ends;
                react(waiting);
            }));
            Boot& neighbour = window->add<Boot>();
            neighbour.run(neighbour.load("neighbour", 5));
            end();
            EXPECT_EQ(ends, 1);
            EXPECT_TRUE(routine.isDone());
            destroy(window);
            EXPECT_EQ(waiting.destroyedCount, 1);
            runFrame();
            EXPECT_FALSE(scenes.find("window"));
            EXPECT_FALSE(scenes.find("below"));
        }
    }
    EXPECT_THAT(logged, ElementsAre());
}

}  // namespace
}  // namespace engine
