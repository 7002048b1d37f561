#pragma once

#include <concepts>
#include <coroutine>
#include <cstdint>
#include <exception>
#include <memory>
#include <utility>

namespace engine {

namespace wait {
struct NextFrame {};
struct Seconds {
    float count;
};
}  // namespace wait

/// What a routine can wait for: `co_await nextFrame()`. The result may be kept and used again.
inline wait::NextFrame nextFrame() {
    return {};
}
/// Some game time, and at least until the next frame.
inline wait::Seconds seconds(float count) {
    return {count};
}

/// Anything that can be asked whether it is done: a web request, a load.
template <class T>
concept CanBeDone = requires(const T& thing) {
    { thing.isDone() } -> std::convertible_to<bool>;
};
/// A pointer or handle to such a thing. None counts as done.
template <class T>
concept PointsToWhatCanBeDone = requires(const T& pointer) {
    static_cast<bool>(pointer);
    { pointer->isDone() } -> std::convertible_to<bool>;
};

/// A function that waits without blocking. Component::run() starts it.
///
///     Routine CodeUpdate::start() {
///         const auto request = WebRequest::get(url);
///         co_await request;                    // until request->isDone(); rethrows what that throws
///         co_await seconds(0.5f);
///         co_await fix.downloadNewestPatch();  // another routine; rethrows what it throws
///         gotoAutoUpdate();
///     }
///
/// When a routine is stopped, or its component destroyed, it ends at its current wait, and its local
/// variables are destroyed. Its parameters are copied into it, but not what `this` and references lead to:
/// that must outlive the routine, so take texts by value. A routine of another component, which may be
/// destroyed first, should be run by that component: `co_await door->run(door->open())`. A lambda with
/// captures can't be a routine: its captures are destroyed before its first wait is over.
///
/// g++ 12 destroys some things in a co_await expression twice: the captures of a lambda that is written
/// there, and what a `?:` makes there (https://gcc.gnu.org/PR101367). Give these a name on a line of their
/// own.
class Routine {
public:
    struct promise_type;

    Routine() = default;

    /// True after the routine has ended, failed or was stopped.
    bool isDone() const;
    void stop();

private:
    friend class Routines;
    struct Wait;
    struct State;

    explicit Routine(std::shared_ptr<State> state) : state(std::move(state)) {}

    std::shared_ptr<State> state;
};

/// One wait. It lies in the routine that waits, and is asked once a frame whether it is over. It has no
/// destructor, because g++ 12 might call that twice, see Routine.
struct Routine::Wait {
    bool (*isOver)(const Wait& wait);

    static Wait forSeconds(float count);

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<promise_type> routine) const;
    void await_resume() const;

    double start = 0;  ///< game time at which a wait for `seconds` began
    float seconds = 0;
    const void* thing = nullptr;  ///< what must be done, or the pointer to it
    mutable State* waiting = nullptr;
};

struct Routine::promise_type {
    Routine get_return_object();
    std::suspend_always initial_suspend() { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception();

    Wait await_transform(wait::NextFrame) {
        return {.isOver = [](const Wait&) { return true; }};
    }
    Wait await_transform(wait::Seconds seconds) { return Wait::forSeconds(seconds.count); }

    template <CanBeDone T>
    Wait await_transform(const T& thing) {
        return {
            .isOver = [](const Wait& wait) -> bool { return static_cast<const T*>(wait.thing)->isDone(); },
            .thing = &thing};
    }
    template <PointsToWhatCanBeDone T>
    Wait await_transform(const T& pointer) {
        return {.isOver = [](const Wait& wait) -> bool {
                    const T& pointer = *static_cast<const T*>(wait.thing);
                    return !pointer || pointer->isDone();
                },
                .thing = &pointer};
    }

    struct Other;
    Other await_transform(const Routine& other);

    State* state = nullptr;  // owns this
};

/// A wait for another routine. If nobody runs that yet, the waiting routine runs it as a part of itself.
struct Routine::promise_type::Other {
    bool await_ready() const;
    void await_suspend(std::coroutine_handle<promise_type>) const {}
    void await_resume() const;

    State& waiting;
};

}  // namespace engine
