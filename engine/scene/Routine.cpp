#include "engine/scene/Routine.h"

#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Routines.h"
#include "engine/scene/SceneObject.h"

#include <fmt/format.h>

#include <algorithm>

namespace engine {
namespace {

/// True if `seconds` of game time have passed since `start`. The difference is rounded to a float like
/// `seconds`, or a wait of 0.1 s could take one frame too many.
bool hasTimePassed(float seconds, double start) {
    return static_cast<float>(Clock::getInstance().gameSeconds() - start) >= seconds;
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
        if (!code) return true;
        // While `isRunning` is true, stop() doesn't destroy this routine's variables. isWaitOver() may run
        // `part`, the routine for which this one waits, and `part` may stop this routine but still use its
        // variables.
        isRunning = true;
        if (isWaitOver() && !isStopped) {
            wait = nullptr;
            code.resume();
        }
        isRunning = false;
        if (isStopped || code.done()) end();
        return !code;
    }

    bool isWaitOver() {
        if (part) return runsAwaitedRoutine ? part->advance() : !part->code;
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
        if (!code) return;
        const auto ending = std::exchange(code, nullptr);
        if (part && runsAwaitedRoutine) part->stop();
        ending.destroy();
    }

    std::coroutine_handle<promise_type> code;
    std::exception_ptr failure;  ///< an exception of the routine, or of the isDone() for which it waits
    bool hasBegun = false;
    bool isRunning = false;
    bool isStopped = false;

    // What the routine waits for: `wait` or `part`.
    const Wait* wait = nullptr;
    std::int64_t waitStartFrame = 0;  ///< the frame in which the wait began; the wait ends in a later one
    std::shared_ptr<State> part;      ///< another routine for which this one waits
    bool runsAwaitedRoutine = false;  ///< whether this routine itself starts and continues `part`
};

bool Routine::isDone() const {
    return !state || !state->code || state->isStopped;
}

void Routine::stop() {
    // Copies the pointer, because stopping destroys the routine's local variables, and one of them may own
    // this Routine.
    if (const std::shared_ptr<State> kept = state) kept->stop();
}

Routine::Wait Routine::Wait::forSeconds(float count) {
    return {.isOver = [](const Wait& wait) { return hasTimePassed(wait.seconds, wait.start); },
            .start = Clock::getInstance().gameSeconds(),
            .seconds = count};
}

void Routine::Wait::await_suspend(std::coroutine_handle<promise_type> routine) const {
    State& state = *routine.promise().state;
    waiting = &state;
    state.wait = this;
    state.waitStartFrame = Clock::getInstance().frameCount();
}

void Routine::Wait::await_resume() const {
    if (waiting->failure) std::rethrow_exception(std::exchange(waiting->failure, nullptr));
}

Routine Routine::promise_type::get_return_object() {
    auto made = std::make_shared<State>();
    made->code = std::coroutine_handle<promise_type>::from_promise(*this);
    state = made.get();
    return Routine(std::move(made));
}

void Routine::promise_type::unhandled_exception() {
    state->failure = std::current_exception();
}

Routine::promise_type::Other Routine::promise_type::await_transform(const Routine& other) {
    state->part = other.state;
    return {*state};
}

bool Routine::promise_type::Other::await_ready() const {
    State* part = waiting.part.get();
    if (!part || !part->code) return true;
    waiting.runsAwaitedRoutine = !std::exchange(part->hasBegun, true);
    return waiting.runsAwaitedRoutine && part->advance();
}

void Routine::promise_type::Other::await_resume() const {
    const std::shared_ptr<State> part = std::exchange(waiting.part, nullptr);
    if (std::exchange(waiting.runsAwaitedRoutine, false) && part->failure)
        std::rethrow_exception(part->failure);
}

Routines& Routines::getInstance() {
    static Routines& instance = *new Routines;
    return instance;
}

Routine Routines::run(Component& owner, Routine routine) {
    if (owner.isDestroyed()) routine.stop();
    if (routine.isDone() || std::exchange(routine.state->hasBegun, true)) return routine;
    owner.hasStartedRoutines = true;
    running.push_back({&owner, routine.state});
    advance({&owner, routine.state});
    return routine;
}

void Routines::advance(const Running& entry) {
    if (!entry.routine->advance() || !entry.routine->failure) return;
    guarded(fmt::format("a routine of \"{}\"", entry.owner->object().name()),
            [&] { std::rethrow_exception(std::exchange(entry.routine->failure, nullptr)); });
}

void Routines::continueRoutines() {
    const std::size_t count = running.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Running entry = running[i];  // a copy, because the list may grow while the routine runs
        if (entry.routine->code && entry.owner->object().isLive()) advance(entry);
    }
    std::erase_if(running, [](const Running& entry) { return !entry.routine->code; });
}

void Routines::callLater(Component& owner, float delay, float interval, VoidCallback function) {
    if (owner.isDestroyed()) return;
    owner.hasStartedRoutines = true;
    delayed.push_back({&owner, Clock::getInstance().gameSeconds(), delay, interval, std::move(function)});
}

void Routines::cancel(const VoidCallback& function) {
    for (Delayed& call : delayed)
        if (call.function == function) call.function = nullptr;
}

void Routines::runDelayedCalls() {
    std::vector<std::size_t> due;
    for (std::size_t i = 0; i < delayed.size(); ++i)
        if (hasTimePassed(delayed[i].delay, delayed[i].start)) due.push_back(i);
    const auto dueTimeOf = [this](std::size_t i) { return delayed[i].start + delayed[i].delay; };
    std::stable_sort(due.begin(), due.end(),
                     [&](std::size_t left, std::size_t right) { return dueTimeOf(left) < dueTimeOf(right); });
    for (const std::size_t i : due) {
        Delayed& call = delayed[i];
        const VoidCallback function = call.function;
        if (call.interval < 0) {
            call.function = nullptr;
        } else {  // after a long frame, one missed call is made in the next frame, and the others are skipped
            call.start = std::max(dueTimeOf(i), Clock::getInstance().gameSeconds() - call.interval);
            call.delay = call.interval;
        }
        guarded("delayed call", function);
    }
    std::erase_if(delayed, [](const Delayed& call) { return !call.function; });
}

void Routines::endRoutinesAndCalls(const Component& owner) {
    for (std::size_t i = 0; i < running.size(); ++i)
        if (running[i].owner == &owner) std::shared_ptr(running[i].routine)->stop();
    for (Delayed& call : delayed)
        if (call.owner == &owner) call.function = nullptr;
}

}  // namespace engine
