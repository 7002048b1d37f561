#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <concepts>
#include <memory>
#include <string>
#include <type_traits>
#include <typeinfo>

struct lua_State;

namespace engine::script {

/// What scripts can hold: engine objects, Shared objects, and the managers that live as long as the process.
template <class T>
concept BindableObject =
    std::derived_from<T, Tracked> || std::derived_from<T, Shared> || std::derived_from<T, Permanent>;

/// Describes a class whose objects scripts may get, bound or not yet. Its members lie in the Lua state.
struct ClassInfo {
    const std::type_info* type;
    /// Whether an object is of this class or a derived one; of these two, only the one that applies is set.
    bool (*holdsTracked)(const Tracked*);
    bool (*holdsShared)(const Shared*);

    const char* name = nullptr;       ///< set when the class is bound
    const ClassInfo* base = nullptr;  ///< the base with which it was bound, if any
    mutable int id = 0;               ///< of its tables in the Lua state; 0 until one is needed
};

template <class T>
constexpr ClassInfo makeClassInfo() {
    ClassInfo info{&typeid(T), nullptr, nullptr};
    if constexpr (std::derived_from<T, Tracked>)
        info.holdsTracked = [](const Tracked* object) { return dynamic_cast<const T*>(object) != nullptr; };
    else if constexpr (std::derived_from<T, Shared>)
        info.holdsShared = [](const Shared* object) { return dynamic_cast<const T*>(object) != nullptr; };
    return info;
}

template <class T>
inline constinit ClassInfo classInfo = makeClassInfo<T>();

/// Objects as Lua values.
namespace objects {

/// What a Lua value keeps of an object. An engine object may be gone; a shared one is kept alive.
struct Box {
    const void* mark;  ///< tells a box from the values that other libraries make
    const ClassInfo* info;
    Handle<Tracked> tracked;
    std::shared_ptr<Shared> shared;
    void* permanent;

    bool isGone() const { return !tracked && !shared && !permanent; }
};

/// Null when the value is no object of ours.
Box* boxAt(lua_State* L, int index);

/// Whether the value is a class itself, as in `Tween:scale(...)`.
bool isClass(lua_State* L, int index);

/// The class name of the object in the box.
std::string nameOf(const Box& box);

bool inherits(const ClassInfo* info, const ClassInfo* wanted);

/// Pushes the Lua value of the object; nil for null and for a destroyed one.
void push(lua_State* L, Tracked* object);
void push(lua_State* L, Shared* object);
void pushPermanent(lua_State* L, void* object, const ClassInfo& info);

template <class T>
void push(lua_State* L, T* object) {
    if constexpr (std::derived_from<T, Tracked>)
        push(L, static_cast<Tracked*>(object));
    else if constexpr (std::derived_from<T, Shared>)
        push(L, static_cast<Shared*>(object));
    else
        pushPermanent(L, object, classInfo<T>);
}

/// Null when the box holds something else or its object is gone.
template <class T>
T* unbox(const Box& box) {
    const bool isKnown = box.info == &classInfo<T> || inherits(box.info, &classInfo<T>);
    if constexpr (std::derived_from<T, Tracked>) {
        Tracked* object = box.tracked.get();
        return isKnown ? static_cast<T*>(object) : dynamic_cast<T*>(object);
    } else if constexpr (std::derived_from<T, Shared>) {
        Shared* object = box.shared.get();
        return isKnown ? static_cast<T*>(object) : dynamic_cast<T*>(object);
    } else {
        return isKnown ? static_cast<T*>(box.permanent) : nullptr;
    }
}

[[noreturn]] void throwWrongObject(lua_State* L, int index, const ClassInfo& wanted);

/// Null for a destroyed object; a value of another kind or class is an error.
template <class T>
T* read(lua_State* L, int index) {
    const Box* box = boxAt(L, index);
    if (box) {
        if (T* object = unbox<T>(*box)) [[likely]]
            return object;
        if (box->isGone()) return nullptr;
    }
    throwWrongObject(L, index, classInfo<T>);
}

/// The object that a method was called on; here a destroyed one is an error, too.
template <class T>
T& self(lua_State* L) {
    T* object = read<T>(L, 1);
    if (!object) [[unlikely]]
        engine::detail::throwMissing(typeid(T));
    return *object;
}

}  // namespace objects
}  // namespace engine::script
