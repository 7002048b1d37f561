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

/// Classes whose objects scripts can hold: engine objects, Shared objects, and managers that live as long as
/// the process.
template <class T>
concept BindableObject =
    std::derived_from<T, Tracked> || std::derived_from<T, Shared> || std::derived_from<T, Permanent>;

/// Describes a class whose objects scripts may get. It exists before the class is bound. The members of the
/// class are stored in the Lua state.
struct ClassInfo {
    const std::type_info* type;
    /// These functions return whether an object is of this class or a derived one. One is set for Tracked
    /// classes, the other for Shared ones.
    bool (*isTrackedInstance)(const Tracked*);
    bool (*isSharedInstance)(const Shared*);

    const char* name = nullptr;       ///< set when the class is bound
    const ClassInfo* base = nullptr;  ///< the base class, if the class was bound with one
    mutable int id = 0;               ///< number of the class in the Lua registry; 0 until it is needed
};

template <class T>
constexpr ClassInfo makeClassInfo() {
    ClassInfo info{&typeid(T), nullptr, nullptr};
    if constexpr (std::derived_from<T, Tracked>)
        info.isTrackedInstance = [](const Tracked* object) {
            return dynamic_cast<const T*>(object) != nullptr;
        };
    else if constexpr (std::derived_from<T, Shared>)
        info.isSharedInstance = [](const Shared* object) {
            return dynamic_cast<const T*>(object) != nullptr;
        };
    return info;
}

template <class T>
inline constinit ClassInfo classInfo = makeClassInfo<T>();

/// Functions that store objects in Lua values and read them.
namespace objects {

/// The content of a Lua value that stands for an object. It keeps a Shared object alive, but a Tracked one
/// may be destroyed before the Lua value.
struct Box {
    const void* mark;  ///< distinguishes a Box from the Lua values of other libraries
    const ClassInfo* info;
    Handle<Tracked> trackedObject;
    std::shared_ptr<Shared> sharedObject;
    void* permanentObject;

    bool isObjectDestroyed() const { return !trackedObject && !sharedObject && !permanentObject; }
};

/// Returns the Box at this index of the Lua stack, or null if the value there is something else.
Box* objectBoxAt(lua_State* L, int index);

/// Whether the Lua value is a class itself and not an object, as in `Tween:scale(...)`.
bool isClass(lua_State* L, int index);

std::string classNameOf(const Box& box);

bool inherits(const ClassInfo* info, const ClassInfo* wanted);

/// Pushes the Lua value of the object, or nil if the object is null or destroyed.
void push(lua_State* L, Tracked* object);
void push(lua_State* L, Shared* object);
void pushPermanentObject(lua_State* L, void* object, const ClassInfo& info);

template <class T>
void push(lua_State* L, T* object) {
    if constexpr (std::derived_from<T, Tracked>)
        push(L, static_cast<Tracked*>(object));
    else if constexpr (std::derived_from<T, Shared>)
        push(L, static_cast<Shared*>(object));
    else
        pushPermanentObject(L, object, classInfo<T>);
}

/// Returns the object in the box, or null if it is destroyed or isn't a T.
template <class T>
T* unbox(const Box& box) {
    const bool classInfoMatches = box.info == &classInfo<T> || inherits(box.info, &classInfo<T>);
    if constexpr (std::derived_from<T, Tracked>) {
        Tracked* object = box.trackedObject.get();
        return classInfoMatches ? static_cast<T*>(object) : dynamic_cast<T*>(object);
    } else if constexpr (std::derived_from<T, Shared>) {
        Shared* object = box.sharedObject.get();
        return classInfoMatches ? static_cast<T*>(object) : dynamic_cast<T*>(object);
    } else {
        return classInfoMatches ? static_cast<T*>(box.permanentObject) : nullptr;
    }
}

[[noreturn]] void throwWrongClass(lua_State* L, int index, const ClassInfo& wanted);

/// Returns the object at this index of the Lua stack, or null if it is destroyed. Throws an ArgumentError if
/// the value isn't a T.
template <class T>
T* read(lua_State* L, int index) {
    const Box* box = objectBoxAt(L, index);
    if (box) {
        if (T* object = unbox<T>(*box)) [[likely]]
            return object;
        if (box->isObjectDestroyed()) return nullptr;
    }
    throwWrongClass(L, index, classInfo<T>);
}

/// Returns the object on which a script calls a method. Throws an error if it is destroyed or isn't a T.
template <class T>
T& self(lua_State* L) {
    T* object = read<T>(L, 1);
    if (!object) [[unlikely]]
        engine::detail::throwMissingObject(typeid(T));
    return *object;
}

}  // namespace objects
}  // namespace engine::script
