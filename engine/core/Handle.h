#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <typeinfo>

namespace engine {

class Tracked;

namespace detail {

/// Where handles look whether their object still lives. Slots are used again, but never freed.
struct Slot {
    Tracked* object = nullptr;
    /// Grows when an object ends: then no handle to it fits any more, nor does it fit the next object.
    std::uint64_t generation = 1;
};

/// Nothing ever fits here, so that a handle needs one comparison only.
inline constinit Slot emptySlot;

[[noreturn]] void throwMissing(const std::type_info& type);

}  // namespace detail

/// Base of what the engine owns and anybody may destroy at any time: scene objects, components, assets.
/// Everyone else holds a Handle, which reads as none from the moment of the destruction, while the memory
/// stays until the functions that run in it have returned.
class Tracked {
public:
    Tracked();
    virtual ~Tracked();
    Tracked(const Tracked&) = delete;
    Tracked& operator=(const Tracked&) = delete;

    bool isDestroyed() const { return slot->generation != generation; }

protected:
    /// From now on every handle to this reads as none. The owner frees the memory when nothing runs in it.
    void markDestroyed();

private:
    template <class T>
    friend class Handle;

    detail::Slot* slot;
    std::uint64_t generation;
};

/// Remembers an object that others may destroy: false once it is gone, and a call through it is then a
/// MissingObjectError. Two handles are equal when they were made from the same object, also after its end.
/// Main thread only.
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
    /// It led to something that was destroyed since. One that was none from the start isn't gone.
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

    /// The same for a class that is known to fit. One that is gone stays so.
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
