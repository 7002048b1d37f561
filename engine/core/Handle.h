#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <typeinfo>

namespace engine {

class Tracked;

namespace detail {

/// Tells handles whether their object still lives. Slots are used again, but never freed.
struct Slot {
    Tracked* object = nullptr;
    /// Grows when the object is destroyed: its handles then fit neither it nor the next object in this slot.
    std::uint64_t generation = 1;
};

/// The slot of empty handles. Its generation fits none of them, so a handle needs one comparison only.
inline constinit Slot emptySlot;

[[noreturn]] void throwMissing(const std::type_info& type);

}  // namespace detail

/// Base of what the engine owns and anybody may destroy at any time: scene objects, components, assets.
/// Everyone else holds a Handle, which reads as none from the moment of the destruction. The memory stays
/// until all functions of the object that are running have returned.
class Tracked {
public:
    Tracked();
    virtual ~Tracked();
    Tracked(const Tracked&) = delete;
    Tracked& operator=(const Tracked&) = delete;

    bool isDestroyed() const { return slot->generation != generation; }

protected:
    /// From now on handles to this object read as none. The owner frees the memory when no function of the
    /// object runs any more.
    void markDestroyed();

private:
    template <class T>
    friend class Handle;

    detail::Slot* slot;
    std::uint64_t generation;
};

/// A reference to an object that others may destroy. After that it reads as false, and a call through it
/// throws MissingObjectError. Two handles are equal when they were made from the same object, also after its
/// end. Main thread only.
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

    /// The object, or null when there is none any more.
    T* get() const { return slot->generation == generation ? static_cast<T*>(slot->object) : nullptr; }
    explicit operator bool() const { return slot->generation == generation; }
    /// True when the object was destroyed. False for a handle that never had one.
    bool isGone() const { return !*this && slot != &detail::emptySlot; }

    T& operator*() const {
        if (!*this) [[unlikely]]
            detail::throwMissing(typeid(T));
        return *static_cast<T*>(slot->object);
    }
    T* operator->() const { return &**this; }

    template <class Other>
    bool operator==(const Handle<Other>& other) const {
        return slot == other.slot && generation == other.generation;
    }
    bool operator==(const T* object) const { return *this == Handle<const T>(object); }
    bool operator==(std::nullptr_t) const { return !*this; }

    /// The same handle for a derived class, which isn't checked. One that isGone() stays so.
    template <class Derived>
    Handle<Derived> as() const {
        static_assert(std::is_base_of_v<T, Derived>);
        Handle<Derived> handle;
        handle.slot = slot;
        handle.generation = generation;
        return handle;
    }

    /// For keys: stays the same after the object's end.
    std::size_t hash() const {
        return std::hash<const void*>()(slot) ^ static_cast<std::size_t>(generation * 0x9E3779B97F4A7C15u);
    }

private:
    template <class>
    friend class Handle;

    detail::Slot* slot = &detail::emptySlot;
    std::uint64_t generation = 0;
};

}  // namespace engine

template <class T>
struct std::hash<engine::Handle<T>> {
    std::size_t operator()(const engine::Handle<T>& handle) const { return handle.hash(); }
};
