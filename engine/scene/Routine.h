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

/// Lets a routine wait until the next frame: `co_await nextFrame()`.
inline wait::NextFrame nextFrame() {
    return {};
}
/// Lets a routine wait for some seconds of game time, and at least until the next frame.
inline wait::Seconds seconds(float count) {
    return {count};
}

/// A type with a function isDone(), like a web request. Routines can wait until it returns true.
template <class T>
concept Waitable = requires(const T& thing) {
    { thing.isDone() } -> std::convertible_to<bool>;
};
/// A pointer or handle to an object with a function isDone(). If it is null, it counts as done.
template <class T>
concept PointerToWaitable = requires(const T& pointer) {
    static_cast<bool>(pointer);
    { pointer->isDone() } -> std::convertible_to<bool>;
};

/// A function that can wait without blocking its thread: a C++ coroutine. Component::run() starts it.
///
///     Routine CodeUpdate::start() {
///         const auto request = WebRequest::get(url);
///         co_await request;            // until request->isDone(); rethrows what isDone() throws
///         co_await seconds(0.5f);
///         co_await checkNeedHotfix();  // another routine; rethrows what it throws
///         gotoAutoUpdate();
///     }
///
/// When a routine is stopped, or its component is destroyed, the routine ends at its current wait, and its
/// local variables are destroyed.
///
/// The parameters of a routine are copied into it, but not the objects to which `this` and references point.
/// These must exist until the routine ends, so take texts by value. If a routine belongs to another
/// component, which may be destroyed first, let that component run it: `co_await door->run(door->open())`. A
/// lambda with captures can't be a routine, because its captures are destroyed before its first wait is over.
///
/// g++ 12 destroys some temporary objects in a co_await expression twice: the captures of a lambda, and the
/// result of a `?:` (https://gcc.gnu.org/PR101367). Store these in a variable before the co_await.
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

/// One wait of a routine. The compiler stores it inside the waiting routine. isOver() is called once a frame
/// until it returns true. The struct has no destructor, because g++ 12 might call that twice, see Routine.
struct Routine::Wait {
    bool (*isOver)(const Wait& wait);

    static Wait forSeconds(float count);

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<promise_type> routine) const;
    void await_resume() const;

    double startTime = 0;  ///< game time at which a wait for `seconds` began
    float seconds = 0;
    /// address of what was passed to co_await: an object with a function isDone(), or a pointer to one
    const void* awaitedObject = nullptr;
    mutable State* waitingRoutine = nullptr;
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

    template <Waitable T>
    Wait await_transform(const T& thing) {
        return {.isOver = [](const Wait& wait) -> bool {
                    return static_cast<const T*>(wait.awaitedObject)->isDone();
                },
                .awaitedObject = &thing};
    }
    template <PointerToWaitable T>
    Wait await_transform(const T& pointer) {
        return {.isOver = [](const Wait& wait) -> bool {
                    const T& pointer = *static_cast<const T*>(wait.awaitedObject);
                    return !pointer || pointer->isDone();
                },
                .awaitedObject = &pointer};
    }

    struct RoutineWait;
    RoutineWait await_transform(const Routine& awaitedRoutine);

    State* state = nullptr;  // owns the coroutine, and with it this promise
};

/// A wait for another routine. If nothing runs that routine yet, the waiting routine starts and continues it.
struct Routine::promise_type::RoutineWait {
    bool await_ready() const;
    void await_suspend(std::coroutine_handle<promise_type>) const {}
    void await_resume() const;

    State& waitingRoutine;
};

}  // namespace engine
