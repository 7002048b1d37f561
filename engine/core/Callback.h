#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <concepts>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

namespace engine {

namespace detail {

template <class T>
concept CallbackTarget =
    std::derived_from<T, Tracked> || std::derived_from<T, Shared> || std::derived_from<T, Permanent>;

/// What a callback stores to reach its object: a Handle, a shared pointer or a plain pointer.
template <class T>
auto referenceToTarget(T* object) {
    if constexpr (std::derived_from<T, Tracked>) {
        return Handle<T>(object);
    } else if constexpr (std::derived_from<T, Shared>) {
        return std::static_pointer_cast<T>(object->shared_from_this());
    } else {
        static_assert(CallbackTarget<T>, "A callback needs an object that is Tracked, Shared or Permanent");
        return object;
    }
}

template <class T, class Method>
struct BoundMethod {
    using Target = decltype(referenceToTarget(std::declval<T*>()));
    Target target;
    Method method;

    bool operator==(const BoundMethod&) const = default;

    std::size_t hash() const { return std::hash<Target>()(target); }

    bool isTargetDestroyed() const {
        if constexpr (std::derived_from<T, Tracked>)
            return !target;
        else
            return false;
    }

    template <class... Args>
    decltype(auto) operator()(Args&&... args) const {
        return ((*target).*method)(std::forward<Args>(args)...);
    }
};

}  // namespace detail

template <class Signature>
class Callback;

/// A function to call later. Callbacks can be compared, so a timer or a listener can be removed by giving the
/// same function of the same object again:
///
///     Frame::getInstance().addCallback(FrameMoment::layout, {this, &Door::check});
///     Frame::getInstance().removeCallback(FrameMoment::layout, {this, &Door::check});
///
/// A callback keeps a Shared object alive, so an object that stores a callback to itself lives until it drops
/// that callback. If the object is a destroyed engine object, the callback does nothing and returns an empty
/// result, but can still be found and removed. Callbacks to the same free function are equal. A callback made
/// from a lambda with captures only equals its own copies, so keep a copy if you want to remove it later.
template <class Result, class... Args>
class Callback<Result(Args...)> {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    ~Callback() { reset(); }

    template <class T, class Base, class R, class... Parameters>
    requires std::derived_from<T, Base> Callback(T* object, R (Base::*method)(Parameters...)) {
        bind<Base>(object, method);
    }
    template <class T, class Base, class R, class... Parameters>
    requires std::derived_from<T, Base> Callback(T* object, R (Base::*method)(Parameters...) const) {
        bind<Base>(object, method);
    }
    template <class T, class Method>
    Callback(const std::shared_ptr<T>& object, Method method) : Callback(object.get(), method) {}
    template <class T, class Method>
    Callback(const Handle<T>& object, Method method) : Callback(object.get(), method) {}

    Callback(Result (*function)(Args...)) {
        if (function) emplace(function);
    }

    /// Makes a callback from any callable object. If its class has an operator==, that decides which
    /// callbacks are equal.
    template <class Function>
    requires(!std::same_as<std::remove_cvref_t<Function>, Callback> &&
             std::is_class_v<std::remove_cvref_t<Function>> &&
             std::is_invocable_r_v<Result, const std::remove_cvref_t<Function>&, Args...>)
        Callback(Function&& function) {
        using Callable = std::remove_cvref_t<Function>;
        if constexpr (std::equality_comparable<Callable> && std::is_trivially_copyable_v<Callable> &&
                      sizeof(Callable) <= sizeof(storage)) {
            emplace(Callable(std::forward<Function>(function)));
        } else {
            emplace(
                SharedFunction<Callable>{std::make_shared<const Callable>(std::forward<Function>(function))});
        }
    }

    Callback(const Callback& other) : invoke(other.invoke), operations(other.operations) {
        if (operations) operations->copy(storage, other.storage);
    }
    Callback(Callback&& other) noexcept
        : invoke(std::exchange(other.invoke, nullptr)), operations(std::exchange(other.operations, nullptr)) {
        // Copying the bytes moves every kind of target, since shared pointers, handles and function pointers
        // don't depend on their own address.
        std::memcpy(storage, other.storage, sizeof(storage));
    }
    Callback& operator=(Callback other) noexcept {
        std::swap(invoke, other.invoke);
        std::swap(operations, other.operations);
        std::swap(storage, other.storage);
        return *this;
    }

    /// Does nothing if the callback is empty or its target was destroyed.
    Result operator()(Args... args) const {
        if (!invoke) return emptyResult();
        return invoke(storage, std::forward<Args>(args)...);
    }

    explicit operator bool() const { return operations; }

    /// True when the target was destroyed: the callback will never do anything again.
    bool isTargetDestroyed() const { return operations && operations->isTargetDestroyed(storage); }

    bool operator==(const Callback& other) const {
        return operations == other.operations && (!operations || operations->equals(storage, other.storage));
    }

    std::size_t hash() const { return operations ? operations->hash(storage) : 0; }

    /// The callable object from which this callback was made. Null if its class isn't `Function`. Also null
    /// if the object is so small and simple that it isn't stored in a `SharedFunction`.
    template <class Function>
    const Function* target() const {
        return operations == &operationsFor<SharedFunction<Function>>
                   ? storedTarget<SharedFunction<Function>>(storage).function.get()
                   : nullptr;
    }

private:
    struct TargetOperations {
        void (*copy)(std::byte* to, const std::byte* from);
        void (*destroy)(std::byte* target);
        bool (*equals)(const std::byte* left, const std::byte* right);
        bool (*isTargetDestroyed)(const std::byte* target);
        std::size_t (*hash)(const std::byte* target);
    };

    /// Keeps callables that are too large for `storage`, not trivially copyable or without operator==.
    template <class Function>
    struct SharedFunction {
        std::shared_ptr<const Function> function;

        bool operator==(const SharedFunction& other) const {
            if constexpr (std::is_empty_v<Function>)
                return true;  // without captures, a lambda is the same function every time
            else if constexpr (std::equality_comparable<Function>)
                return *function == *other.function;
            else
                return function == other.function;
        }
        std::size_t hash() const {
            if constexpr (requires { function->hash(); })
                return function->hash();
            else if constexpr (std::is_empty_v<Function> || std::equality_comparable<Function>)
                return 0;
            else
                return std::hash<std::shared_ptr<const Function>>()(function);
        }
        bool isTargetDestroyed() const {
            if constexpr (requires { function->isTargetDestroyed(); })
                return function->isTargetDestroyed();
            else
                return false;
        }
        decltype(auto) operator()(Args... args) const { return (*function)(std::forward<Args>(args)...); }
    };

    static Result emptyResult() {
        if constexpr (!std::is_void_v<Result>) return Result();
    }

    template <class Target>
    static const Target& storedTarget(const std::byte* storage) {
        return *std::launder(reinterpret_cast<const Target*>(storage));
    }

    template <class Target>
    static bool isStoredTargetDestroyed(const std::byte* storage) {
        if constexpr (requires(const Target& target) { target.isTargetDestroyed(); })
            return storedTarget<Target>(storage).isTargetDestroyed();
        else
            return false;
    }

    template <class Target>
    static std::size_t hashOf(const std::byte* storage) {
        if constexpr (requires(const Target& target) { target.hash(); })
            return storedTarget<Target>(storage).hash();
        else if constexpr (std::is_pointer_v<Target>)
            return std::hash<Target>()(storedTarget<Target>(storage));
        else
            return 0;
    }

    template <class Target>
    static Result call(const std::byte* storage, Args... args) {
        // This copy keeps the target alive until the call returns, even if the call destroys the callback
        // itself.
        const Target target = storedTarget<Target>(storage);
        if constexpr (requires { target.isTargetDestroyed(); })
            if (target.isTargetDestroyed()) return emptyResult();
        if constexpr (std::is_void_v<Result>)
            target(std::forward<Args>(args)...);
        else
            return target(std::forward<Args>(args)...);
    }

    // Stores the object as a pointer to `Base`, the class that declares the method. So callbacks are equal no
    // matter from which type of pointer they were made. If `Base` isn't a CallbackTarget, T is used instead.
    template <class Base, class T, class Method>
    void bind(T* object, Method method) {
        using TargetClass = std::conditional_t<detail::CallbackTarget<Base>, Base, T>;
        if (object)
            emplace(detail::BoundMethod<TargetClass, Method>{detail::referenceToTarget<TargetClass>(object),
                                                             method});
    }

    template <class Target>
    static void copyTarget(std::byte* to, const std::byte* from) {
        new (to) Target(storedTarget<Target>(from));
    }
    template <class Target>
    static void destroyTarget(std::byte* storage) {
        std::launder(reinterpret_cast<Target*>(storage))->~Target();
    }
    template <class Target>
    static bool targetsAreEqual(const std::byte* left, const std::byte* right) {
        return storedTarget<Target>(left) == storedTarget<Target>(right);
    }

    template <class Target>
    static constexpr TargetOperations operationsFor{&copyTarget<Target>, &destroyTarget<Target>,
                                                    &targetsAreEqual<Target>,
                                                    &isStoredTargetDestroyed<Target>, &hashOf<Target>};

    template <class Target>
    void emplace(Target target) {
        static_assert(sizeof(Target) <= sizeof(storage) && alignof(Target) <= alignof(std::max_align_t));
        new (storage) Target(std::move(target));
        operations = &operationsFor<Target>;
        invoke = &call<Target>;
    }

    void reset() {
        if (operations) operations->destroy(storage);
        operations = nullptr;
    }

    Result (*invoke)(const std::byte*, Args...) = nullptr;
    const TargetOperations* operations = nullptr;
    alignas(std::max_align_t) std::byte storage[32]{};  // room for a shared pointer and a method
};

using VoidCallback = Callback<void()>;

}  // namespace engine

template <class Signature>
struct std::hash<engine::Callback<Signature>> {
    std::size_t operator()(const engine::Callback<Signature>& callback) const { return callback.hash(); }
};
