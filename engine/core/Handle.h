#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <typeinfo>

namespace engine {

class Tracked;

namespace detail {

/// Tells the handles of an object whether it still exists. Slots are reused, but never freed.
struct Slot {
    Tracked* object = nullptr;
    /// Grows when the object is destroyed. The object's handles keep the old number, so they don't match this
    /// slot any more, even when another object uses it.
    std::uint64_t generation = 1;
};

/// Handles that never had an object refer to this slot. Its generation is 1 and theirs is 0, so comparing the
/// generations is enough to find out whether a handle has an object.
inline constinit Slot slotOfEmptyHandles;

[[noreturn]] void throwMissingObject(const std::type_info& type);

}  // namespace detail

/// Base of the objects that the engine owns and that any code may destroy at any time: scene objects,
/// components, assets. All other code holds a Handle, which is empty as soon as the object is destroyed. The
/// memory is freed later, when no function of the object is running any more.
class Tracked {
public:
    Tracked();
    virtual ~Tracked();
    Tracked(const Tracked&) = delete;
    Tracked& operator=(const Tracked&) = delete;

    bool isDestroyed() const { return slot->generation != generation; }

protected:
    /// From now on, handles to this object are empty.
    void markDestroyed();

private:
    template <class T>
    friend class Handle;

    detail::Slot* slot;
    std::uint64_t generation;
};

/// A reference to an object that other code may destroy. After that, the handle converts to false, and a call
/// through it throws MissingObjectError. Two handles are equal if they were made from the same object, even
/// after its destruction. Main thread only.
template <class T>
class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* object) {
        if (!object) return;
        const Tracked& tracked = *object;
        slot = tracked.slot;
        generation = tracked.generation;
    }
    Handle(T& object) : Handle(&object) {}
    template <class Derived>
    requires(std::is_base_of_v<T, Derived> && !std::is_same_v<T, Derived>)
        Handle(const Handle<Derived>& other)
        : slot(other.slot), generation(other.generation) {}

    /// The object, or null if it was destroyed or if the handle never had one.
    T* get() const { return slot->generation == generation ? static_cast<T*>(slot->object) : nullptr; }
    explicit operator bool() const { return slot->generation == generation; }
    /// True when the object was destroyed. False for a handle that never had one.
    bool isObjectDestroyed() const { return !*this && slot != &detail::slotOfEmptyHandles; }

    T& operator*() const {
        if (!*this) [[unlikely]]
            detail::throwMissingObject(typeid(T));
        return *static_cast<T*>(slot->object);
    }
    T* operator->() const { return &**this; }

    template <class Other>
    bool operator==(const Handle<Other>& other) const {
        return slot == other.slot && generation == other.generation;
    }
    bool operator==(const T* object) const { return *this == Handle<const T>(object); }
    bool operator==(std::nullptr_t) const { return !*this; }

    /// Converts the handle to a derived class, without checking the object's class. The handle of a destroyed
    /// object can be converted, too.
    template <class Derived>
    Handle<Derived> as() const {
        static_assert(std::is_base_of_v<T, Derived>);
        Handle<Derived> handle;
        handle.slot = slot;
        handle.generation = generation;
        return handle;
    }

    /// For using handles as keys: the hash stays the same after the object was destroyed.
    std::size_t hash() const {
        return std::hash<const void*>()(slot) ^ static_cast<std::size_t>(generation * 0x9E3779B97F4A7C15u);
    }

private:
    template <class>
    friend class Handle;

    detail::Slot* slot = &detail::slotOfEmptyHandles;
    std::uint64_t generation = 0;
};

}  // namespace engine

template <class T>
struct std::hash<engine::Handle<T>> {
    std::size_t operator()(const engine::Handle<T>& handle) const { return handle.hash(); }
};
