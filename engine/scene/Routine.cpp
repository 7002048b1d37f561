#include "engine/scene/Routine.h"

#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Routines.h"
#include "engine/scene/SceneObject.h"

#include <fmt/format.h>

#include <algorithm>

namespace engine {
namespace {

/// True if `seconds` of game time have passed since `startTime`. The difference is rounded to a float like
/// `seconds`, or a wait of 0.1 s could take one frame too many.
bool hasTimePassed(float seconds, double startTime) {
    return static_cast<float>(Clock::getInstance().gameSeconds() - startTime) >= seconds;
}

}  // namespace

/// The state of a routine. It owns the coroutine until that has ended.
struct Routine::State {
    ~State() { end(); }

    void stop() {
        isStopped = true;
        if (!isRunning) end();
    }

    /// Continues the routine if its wait is over. Returns true when the routine has ended.
    bool advance() {
        if (!coroutine) return true;
        // While `isRunning` is true, stop() doesn't destroy this routine's variables. isWaitOver() may run
        // `awaitedRoutine`, the routine for which this one waits, and `awaitedRoutine` may stop this routine
        // but still use its variables.
        isRunning = true;
        if (isWaitOver() && !isStopped) {
            wait = nullptr;
            coroutine.resume();
        }
        isRunning = false;
        if (isStopped || coroutine.done()) end();
        return !coroutine;
    }

    bool isWaitOver() {
        if (awaitedRoutine)
            return runsAwaitedRoutine ? awaitedRoutine->advance() : !awaitedRoutine->coroutine;
        if (!wait) return true;  // the routine hasn't begun yet
        if (waitStartFrame >= Clock::getInstance().frameCount()) return false;
        try {
            return wait->isOver(*wait);
        } catch (...) {
            failure = std::current_exception();  // await_resume() throws it again
            return true;
        }
    }

    void end() {
        if (!coroutine) return;
        const auto endedCoroutine = std::exchange(coroutine, nullptr);
        if (awaitedRoutine && runsAwaitedRoutine) awaitedRoutine->stop();
        endedCoroutine.destroy();
    }

    std::coroutine_handle<promise_type> coroutine;
    std::exception_ptr failure;  ///< an exception of the routine, or of the isDone() for which it waits
    bool hasBegun = false;
    bool isRunning = false;
    bool isStopped = false;

    // What the routine waits for: `wait` or `awaitedRoutine`.
    const Wait* wait = nullptr;
    std::int64_t waitStartFrame = 0;  ///< the frame in which the wait began; the wait ends in a later one
    std::shared_ptr<State> awaitedRoutine;  ///< another routine for which this one waits
    bool runsAwaitedRoutine = false;  ///< whether this routine itself starts and continues `awaitedRoutine`
};

bool Routine::isDone() const {
    return !state || !state->coroutine || state->isStopped;
}

void Routine::stop() {
    // Copies the pointer, because stopping destroys the routine's local variables, and one of them may own
    // this Routine.
    if (const std::shared_ptr<State> keptState = state) keptState->stop();
}

Routine::Wait Routine::Wait::forSeconds(float count) {
    return {.isOver = [](const Wait& wait) { return hasTimePassed(wait.seconds, wait.startTime); },
            .startTime = Clock::getInstance().gameSeconds(),
            .seconds = count};
}

void Routine::Wait::await_suspend(std::coroutine_handle<promise_type> routine) const {
    State& state = *routine.promise().state;
    waitingRoutine = &state;
    state.wait = this;
    state.waitStartFrame = Clock::getInstance().frameCount();
}

void Routine::Wait::await_resume() const {
    if (waitingRoutine->failure) std::rethrow_exception(std::exchange(waitingRoutine->failure, nullptr));
}

Routine Routine::promise_type::get_return_object() {
    auto newState = std::make_shared<State>();
    newState->coroutine = std::coroutine_handle<promise_type>::from_promise(*this);
    state = newState.get();
    return Routine(std::move(newState));
}

void Routine::promise_type::unhandled_exception() {
    state->failure = std::current_exception();
}

Routine::promise_type::RoutineWait Routine::promise_type::await_transform(const Routine& awaitedRoutine) {
    state->awaitedRoutine = awaitedRoutine.state;
    return {*state};
}

bool Routine::promise_type::RoutineWait::await_ready() const {
    State* awaitedRoutine = waitingRoutine.awaitedRoutine.get();
    if (!awaitedRoutine || !awaitedRoutine->coroutine) return true;
    waitingRoutine.runsAwaitedRoutine = !std::exchange(awaitedRoutine->hasBegun, true);
    return waitingRoutine.runsAwaitedRoutine && awaitedRoutine->advance();
}

void Routine::promise_type::RoutineWait::await_resume() const {
    const std::shared_ptr<State> awaitedRoutine = std::exchange(waitingRoutine.awaitedRoutine, nullptr);
    if (std::exchange(waitingRoutine.runsAwaitedRoutine, false) && awaitedRoutine->failure)
        std::rethrow_exception(awaitedRoutine->failure);
}

Routines& Routines::getInstance() {
    static Routines& instance = *new Routines;
    return instance;
}

Routine Routines::run(Component& owner, Routine routine) {
    if (owner.isDestroyed()) routine.stop();
    if (routine.isDone() || std::exchange(routine.state->hasBegun, true)) return routine;
    owner.hasStartedRoutines = true;
    runningRoutines.push_back({&owner, routine.state});
    advance({&owner, routine.state});
    return routine;
}

void Routines::advance(const RunningRoutine& entry) {
    if (!entry.routine->advance() || !entry.routine->failure) return;
    runGuarded(fmt::format("a routine of \"{}\"", entry.owner->object().name()),
               [&] { std::rethrow_exception(std::exchange(entry.routine->failure, nullptr)); });
}

void Routines::continueRoutines() {
    const std::size_t count = runningRoutines.size();
    for (std::size_t i = 0; i < count; ++i) {
        const RunningRoutine entry =
            runningRoutines[i];  // a copy, because the list may grow while the routine runs
        if (entry.routine->coroutine && entry.owner->object().isLive()) advance(entry);
    }
    std::erase_if(runningRoutines, [](const RunningRoutine& entry) { return !entry.routine->coroutine; });
}

void Routines::callLater(Component& owner, float delay, float interval, VoidCallback function) {
    if (owner.isDestroyed()) return;
    owner.hasStartedRoutines = true;
    delayedCalls.push_back(
        {&owner, Clock::getInstance().gameSeconds(), delay, interval, std::move(function)});
}

void Routines::cancel(const VoidCallback& function) {
    for (DelayedCall& call : delayedCalls)
        if (call.function == function) call.function = nullptr;
}

void Routines::runDelayedCalls() {
    std::vector<std::size_t> dueIndices;
    for (std::size_t i = 0; i < delayedCalls.size(); ++i)
        if (hasTimePassed(delayedCalls[i].delay, delayedCalls[i].startTime)) dueIndices.push_back(i);
    const auto dueTimeOf = [this](std::size_t i) {
        return delayedCalls[i].startTime + delayedCalls[i].delay;
    };
    std::stable_sort(dueIndices.begin(), dueIndices.end(),
                     [&](std::size_t left, std::size_t right) { return dueTimeOf(left) < dueTimeOf(right); });
    for (const std::size_t i : dueIndices) {
        DelayedCall& call = delayedCalls[i];
        const VoidCallback function = call.function;
        if (call.interval < 0) {
            call.function = nullptr;
        } else {  // after a long frame, one missed call is made in the next frame, and the others are skipped
            call.startTime = std::max(dueTimeOf(i), Clock::getInstance().gameSeconds() - call.interval);
            call.delay = call.interval;
        }
        runGuarded("delayed call", function);
    }
    std::erase_if(delayedCalls, [](const DelayedCall& call) { return !call.function; });
}

void Routines::endRoutinesAndCalls(const Component& owner) {
    for (std::size_t i = 0; i < runningRoutines.size(); ++i)
        if (runningRoutines[i].owner == &owner) std::shared_ptr(runningRoutines[i].routine)->stop();
    for (DelayedCall& call : delayedCalls)
        if (call.owner == &owner) call.function = nullptr;
}

}  // namespace engine
