#include "engine/script/Object.h"

#include "engine/core/CallStack.h"
#include "engine/core/Error.h"
#include "engine/script/BoundClass.h"
#include "engine/script/Internal.h"

#include <limits>
#include <new>
#include <typeindex>
#include <unordered_map>
#include <vector>

namespace engine::script {
namespace {

/// Each Box has the address of this constant as its `mark`.
constexpr char objectTypeMark = 0;

/// The Lua tables that each class has in the registry.
enum class ClassTable {
    members,      ///< members of its objects: name -> function, or a Property as light userdata
    memberCache,  ///< a cache of the members used so far, also those of its bases
    metatable,    ///< metatable of its objects
    type,         ///< the class itself: functions called on it, constants, constructor
    variables,    ///< name -> Property
};
constexpr int tablesPerClass = 5;

int newestClassId = 0;

int registryKey(const ClassInfo& info, ClassTable table) {
    if (!info.id) info.id = ++newestClassId;
    return detail::classTablesKey - info.id * tablesPerClass - static_cast<int>(table);
}

/// Pushes this table of the class, or nil if it doesn't exist yet.
void pushClassTable(lua_State* L, const ClassInfo& info, ClassTable table) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, registryKey(info, table));
}

std::vector<ClassInfo*> boundClasses;
// A cache for closestBoundClass(), cleared when a class is bound.
std::unordered_map<std::type_index, const ClassInfo*> closestBoundClasses;

ClassInfo unboundTrackedClass = makeClassInfo<Tracked>();
ClassInfo unboundSharedClass = makeClassInfo<Shared>();

/// Returns the object's class or, if that isn't bound, the nearest bound base class. Returns `fallback` if
/// there is no such class.
template <class T, class IsInstance>
const ClassInfo* closestBoundClass(const T& object, IsInstance isInstance, const ClassInfo* fallback) {
    const auto [cacheEntry, isNew] = closestBoundClasses.try_emplace(typeid(object), fallback);
    if (!isNew) return cacheEntry->second;
    const ClassInfo* closest = fallback;
    for (const ClassInfo* info : boundClasses) {
        if (*info->type == typeid(object)) {
            closest = info;
            break;
        }
        if ((info->*isInstance) && (info->*isInstance)(&object) &&
            (closest == fallback || objects::inherits(info, closest)))
            closest = info;
    }
    return cacheEntry->second = closest;
}

const ClassInfo* classOf(const Tracked& object) {
    return closestBoundClass(object, &ClassInfo::isTrackedInstance, &unboundTrackedClass);
}
const ClassInfo* classOf(const Shared& object) {
    return closestBoundClass(object, &ClassInfo::isSharedInstance, &unboundSharedClass);
}

const ClassInfo* classOf(const objects::Box& box) {
    if (const Tracked* object = box.trackedObject.get()) return classOf(*object);
    if (const Shared* object = box.sharedObject.get()) return classOf(*object);
    return box.info;
}

/// Pushes the table with this name from the table at the top of the stack. Makes it if it doesn't exist yet.
void pushInnerTable(lua_State* L, const char* name) {
    lua_pushstring(L, name);
    lua_rawget(L, -2);
    if (lua_istable(L, -1)) return;
    lua_pop(L, 1);
    lua_newtable(L);
    lua_pushstring(L, name);
    lua_pushvalue(L, -2);
    lua_rawset(L, -4);
}

void pushMetatable(lua_State* L, const ClassInfo& info);

/// Pushes the member of a class or its bases whose name is at the stack index `keyIndex`, and stores it in
/// the member cache. Pushes nil if there is no such member.
void pushMember(lua_State* L, const ClassInfo& info, int keyIndex) {
    for (const ClassInfo* currentClass = &info; currentClass; currentClass = currentClass->base) {
        pushClassTable(L, *currentClass, ClassTable::members);
        if (lua_istable(L, -1)) {
            lua_pushvalue(L, keyIndex);
            lua_rawget(L, -2);
            lua_remove(L, -2);
            if (!lua_isnil(L, -1)) {
                pushClassTable(L, info, ClassTable::memberCache);
                lua_pushvalue(L, keyIndex);
                lua_pushvalue(L, -3);
                lua_rawset(L, -3);
                lua_pop(L, 1);
                return;
            }
        }
        lua_pop(L, 1);
    }
    lua_pushnil(L);
}

/// Pushes the object's member whose name is at the stack index `keyIndex`. If there is none, the object's
/// class is determined again and searched, since it may have been bound after the object was passed to Lua.
void pushMember(lua_State* L, objects::Box& box, int keyIndex) {
    pushMember(L, *box.info, keyIndex);
    if (!lua_isnil(L, -1)) return;
    const ClassInfo* closest = classOf(box);
    if (closest == box.info) return;
    box.info = closest;
    pushMetatable(L, *closest);
    lua_setmetatable(L, 1);
    pushMember(L, *closest, keyIndex);
}

std::string keyText(lua_State* L, int keyIndex) {
    return lua_isstring(L, keyIndex) ? std::string(stack::readText(L, keyIndex))
                                     : lua_typename(L, lua_type(L, keyIndex));
}

objects::Box& selfObjectBox(lua_State* L) {
    objects::Box* box = objects::objectBoxAt(L, 1);
    if (!box) stack::throwBadArgument(L, 1, "object");
    return *box;
}

// A script uses a member in two steps, and each step has its own guard(). First the member is found and
// pushed. Then, if it is a property, its getter or setter runs.

const detail::Property* popProperty(lua_State* L) {
    const void* property = lua_touserdata(L, -1);
    lua_pop(L, 1);
    return static_cast<const detail::Property*>(property);
}

int findMember(lua_State* L) {
    objects::Box& box = selfObjectBox(L);
    lua_settop(L, 2);
    pushMember(L, box, 2);
    if (lua_isnil(L, -1)) throw ArgumentError("{} has no member '{}'", classNameOf(box), keyText(L, 2));
    return 1;
}

/// Called whenever a script reads a member or calls a method. To be fast, it first searches the member cache
/// which is its upvalue.
int readMember(lua_State* L) {
    lua_pushvalue(L, 2);
    lua_rawget(L, lua_upvalueindex(1));
    if (lua_isnil(L, -1)) detail::guard<&findMember>(L);
    const void* property = lua_touserdata(L, -1);
    return property ? static_cast<const detail::Property*>(property)->read(L) : 1;
}

int findWritableMember(lua_State* L) {
    objects::Box& box = selfObjectBox(L);
    pushMember(L, box, 2);
    const auto* property = static_cast<const detail::Property*>(lua_touserdata(L, -1));
    if (!property || !lua_islightuserdata(L, -1))
        throw ArgumentError("{} has no field '{}'", classNameOf(box), keyText(L, 2));
    if (!property->write) throw ArgumentError("'{}' of {} can't be written", keyText(L, 2), classNameOf(box));
    stack::assignedFieldName = lua_tostring(L, 2);  // stays valid, since it is a key in a table of the class
    lua_remove(L, 2);
    return 1;
}

int writeMember(lua_State* L) {
    lua_settop(L, 3);
    detail::guard<&findWritableMember>(L);
    return popProperty(L)->write(L);
}

int objectToText(lua_State* L) {
    stack::pushText(L, classNameOf(selfObjectBox(L)));
    return 1;
}

int destroyObjectBox(lua_State* L) {
    if (objects::Box* box = objects::objectBoxAt(L, 1)) {
        box->~Box();
        box->mark = nullptr;
    }
    return 0;
}

// Members of a class itself, like `GlobalVar.isInGame`. The class is the first upvalue of these functions.

const ClassInfo& classUpvalue(lua_State* L) {
    return *static_cast<const ClassInfo*>(lua_touserdata(L, lua_upvalueindex(1)));
}

/// Pushes the member of a class or its bases whose name is at stack index 2. Returns false and pushes nothing
/// if there is none.
bool pushStaticMember(lua_State* L, const ClassInfo* currentClass, ClassTable table) {
    for (; currentClass; currentClass = currentClass->base) {
        pushClassTable(L, *currentClass, table);
        if (lua_istable(L, -1)) {
            lua_pushvalue(L, 2);
            lua_rawget(L, -2);
            lua_remove(L, -2);
            if (!lua_isnil(L, -1)) return true;
        }
        lua_pop(L, 1);
    }
    return false;
}

int findStaticMember(lua_State* L) {
    const ClassInfo& info = classUpvalue(L);
    if (pushStaticMember(L, &info, ClassTable::variables) || pushStaticMember(L, info.base, ClassTable::type))
        return 1;
    throw ArgumentError("{} has no member '{}'", info.name, keyText(L, 2));
}

int readStaticMember(lua_State* L) {
    lua_settop(L, 2);
    detail::guard<&findStaticMember>(L);
    if (!lua_islightuserdata(L, -1)) return 1;
    const detail::Property* variable = popProperty(L);
    lua_settop(L, 0);
    return variable->read(L);
}

int findWritableStaticMember(lua_State* L) {
    const ClassInfo& info = classUpvalue(L);
    const auto* variable = pushStaticMember(L, &info, ClassTable::variables)
                               ? static_cast<const detail::Property*>(lua_touserdata(L, -1))
                               : nullptr;
    if (!variable) throw ArgumentError("{} has no field '{}'", info.name, keyText(L, 2));
    if (!variable->write) throw ArgumentError("'{}' of {} can't be written", keyText(L, 2), info.name);
    stack::assignedFieldName = lua_tostring(L, 2);
    return 1;
}

int writeStaticMember(lua_State* L) {
    lua_settop(L, 3);
    detail::guard<&findWritableStaticMember>(L);
    const detail::Property* variable = popProperty(L);
    lua_replace(L, 1);
    lua_settop(L, 1);
    return variable->write(L);
}

void pushMetatable(lua_State* L, const ClassInfo& info) {
    pushClassTable(L, info, ClassTable::metatable);
    if (lua_istable(L, -1)) return;
    lua_pop(L, 1);
    static constexpr luaL_Reg functions[]{
        {"__newindex", &writeMember},
        {"__tostring", &detail::guard<&objectToText>},
        {"__gc", &detail::guard<&destroyObjectBox>},
        {nullptr, nullptr},
    };
    lua_newtable(L);
    luaL_register(L, nullptr, functions);
    lua_pushboolean(L, false);  // hides the metatable: a script calling "__gc" would break an object in use
    lua_setfield(L, -2, "__metatable");
    lua_newtable(L);
    lua_pushvalue(L, -1);
    lua_rawseti(L, LUA_REGISTRYINDEX, registryKey(info, ClassTable::memberCache));
    lua_pushcclosure(L, &readMember, 1);
    lua_setfield(L, -2, "__index");
    lua_pushvalue(L, -1);
    lua_rawseti(L, LUA_REGISTRYINDEX, registryKey(info, ClassTable::metatable));
}

/// Clears the cache of found members, since a class that is bound now may hide members of its bases.
void clearMemberCache(lua_State* L, const ClassInfo& info) {
    pushClassTable(L, info, ClassTable::memberCache);
    if (lua_istable(L, -1)) {
        lua_pushnil(L);
        while (lua_next(L, -2)) {
            lua_pop(L, 1);
            lua_pushvalue(L, -1);
            lua_pushnil(L);
            lua_rawset(L, -4);
        }
    }
    lua_pop(L, 1);
}

int constructObject(lua_State* L) {
    lua_remove(L, 1);  // removes the class, which isn't an argument of the constructor
    return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

}  // namespace

int detail::throwWriteOnly(lua_State*) {
    throw ArgumentError("this can only be written");
}

objects::Box* objects::objectBoxAt(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TUSERDATA || lua_objlen(L, index) != sizeof(Box)) return nullptr;
    auto* box = static_cast<Box*>(lua_touserdata(L, index));
    return box->mark == &objectTypeMark ? box : nullptr;
}

bool objects::isClass(lua_State* L, int index) {
    if (!lua_istable(L, index) || !luaL_getmetafield(L, index, "__newindex")) return false;
    const bool isBoundClass = lua_tocfunction(L, -1) == &writeStaticMember;
    lua_pop(L, 1);
    return isBoundClass;
}

std::string objects::classNameOf(const Box& box) {
    if (const Tracked* object = box.trackedObject.get()) return shortTypeName(typeid(*object));
    if (const Shared* object = box.sharedObject.get()) return shortTypeName(typeid(*object));
    const std::string name = box.info->name ? std::string(box.info->name) : shortTypeName(*box.info->type);
    return box.isObjectDestroyed() ? "destroyed " + name : name;
}

bool objects::inherits(const ClassInfo* info, const ClassInfo* wanted) {
    for (; info; info = info->base)
        if (info == wanted) return true;
    return false;
}

void objects::throwWrongClass(lua_State* L, int index, const ClassInfo& wanted) {
    stack::throwBadArgument(L, index, wanted.name ? std::string(wanted.name) : shortTypeName(*wanted.type));
}

namespace {

/// Pushes the Lua value that the object has already, and returns null. If it has none, pushes a new one and
/// returns its memory, in which the caller must construct a Box.
template <class IsSame>
objects::Box* pushExistingOrNewBox(lua_State* L, void* address, IsSame isSame) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, detail::objectsKey);
    lua_pushlightuserdata(L, address);
    lua_rawget(L, -2);
    const objects::Box* existingBox = objects::objectBoxAt(L, -1);
    if (existingBox && isSame(*existingBox)) {
        lua_remove(L, -2);
        return nullptr;
    }
    lua_pop(L, 1);
    void* memory = lua_newuserdata(L, sizeof(objects::Box));
    lua_pushlightuserdata(L, address);
    lua_pushvalue(L, -2);
    lua_rawset(L, -4);
    lua_remove(L, -2);
    return static_cast<objects::Box*>(memory);
}

void setClassMetatable(lua_State* L, const ClassInfo& info) {
    pushMetatable(L, info);
    lua_setmetatable(L, -2);
}

}  // namespace

void objects::push(lua_State* L, Tracked* object) {
    if (!object || object->isDestroyed()) return lua_pushnil(L);
    const Handle<Tracked> handle = object;
    if (Box* box = pushExistingOrNewBox(L, object,
                                        [&](const Box& known) { return known.trackedObject == handle; })) {
        new (box) Box{&objectTypeMark, classOf(*object), handle, nullptr, nullptr};
        setClassMetatable(L, *box->info);
    }
}

void objects::push(lua_State* L, Shared* object) {
    if (!object) return lua_pushnil(L);
    if (Box* box = pushExistingOrNewBox(
            L, object, [&](const Box& known) { return known.sharedObject.get() == object; })) {
        new (box) Box{&objectTypeMark, classOf(*object), nullptr, object->shared_from_this(), nullptr};
        setClassMetatable(L, *box->info);
    }
}

void objects::pushPermanentObject(lua_State* L, void* object, const ClassInfo& info) {
    if (!object) return lua_pushnil(L);
    if (Box* box = pushExistingOrNewBox(L, object,
                                        [&](const Box& known) { return known.permanentObject == object; })) {
        new (box) Box{&objectTypeMark, &info, nullptr, nullptr, object};
        setClassMetatable(L, *box->info);
    }
}

namespace detail {

ClassBinder::ClassBinder(lua_State* L, ClassInfo& info, const char* name, const ClassInfo* base)
    : L(L), info(info) {
    if (!info.name) {
        info.name = name;
        info.base = base;
        boundClasses.push_back(&info);
        closestBoundClasses.clear();
    }
    for (const ClassInfo* boundClass : boundClasses) clearMemberCache(L, *boundClass);

    lua_newtable(L);
    lua_rawseti(L, LUA_REGISTRYINDEX, registryKey(info, ClassTable::members));
    lua_newtable(L);
    lua_rawseti(L, LUA_REGISTRYINDEX, registryKey(info, ClassTable::variables));

    // A table with the name of the class may exist already, for the types that are nested in the class.
    pushInnerTable(L, name);
    lua_newtable(L);
    lua_pushlightuserdata(L, &info);
    lua_pushcclosure(L, &readStaticMember, 1);
    lua_setfield(L, -2, "__index");
    lua_pushlightuserdata(L, &info);
    lua_pushcclosure(L, &writeStaticMember, 1);
    lua_setfield(L, -2, "__newindex");
    lua_setmetatable(L, -2);
    lua_rawseti(L, LUA_REGISTRYINDEX, registryKey(info, ClassTable::type));
}

void ClassBinder::add(MemberScope scope, const char* name, NativeFunction function) {
    pushClassTable(L, info, scope == MemberScope::object ? ClassTable::members : ClassTable::type);
    lua_pushstring(L, name);
    lua_pushcfunction(L, function);
    lua_rawset(L, -3);
    lua_pop(L, 1);
}

void ClassBinder::add(MemberScope scope, const char* name, const Property& property) {
    pushClassTable(L, info, scope == MemberScope::object ? ClassTable::members : ClassTable::variables);
    lua_pushstring(L, name);
    lua_pushlightuserdata(L, const_cast<Property*>(&property));
    lua_rawset(L, -3);
    lua_pop(L, 1);
}

void ClassBinder::addConstant(const char* name) {
    pushClassTable(L, info, ClassTable::type);
    lua_pushstring(L, name);
    lua_pushvalue(L, -3);
    lua_rawset(L, -3);
    lua_pop(L, 2);
}

void ClassBinder::addConstructor(NativeFunction function) {
    pushClassTable(L, info, ClassTable::type);
    lua_getmetatable(L, -1);
    lua_pushcfunction(L, function);
    lua_pushcclosure(L, &constructObject, 1);
    lua_setfield(L, -2, "__call");
    lua_pop(L, 2);
}

int callBestOverload(lua_State* L, const Overload* candidates, std::size_t count) {
    const int argumentCount = lua_gettop(L);
    const Overload* best = nullptr;
    // If no overload fits the arguments, the one with the fewest missing arguments is called, because its
    // error message says what is wrong. Null if there are several such overloads.
    const Overload* nearest = nullptr;
    int fewestMissingArguments = std::numeric_limits<int>::max();
    int missingArgumentsOfBest = 0;
    int bestFit = 0;
    for (const Overload* candidate = candidates; candidate != candidates + count; ++candidate) {
        const int missingArguments = candidate->parameterCount - argumentCount;
        if (missingArguments < 0) continue;
        if (missingArguments <= fewestMissingArguments) {
            nearest = missingArguments < fewestMissingArguments ? candidate : nullptr;
            fewestMissingArguments = missingArguments;
        }
        const int fit = candidate->fit(L, 1);
        if (fit < 0) continue;
        if (!best || missingArguments < missingArgumentsOfBest ||
            (missingArguments == missingArgumentsOfBest && fit > bestFit)) {
            best = candidate;
            missingArgumentsOfBest = missingArguments;
            bestFit = fit;
        }
    }
    if (best || nearest) return (best ? best : nearest)->call(L);

    std::string argumentTypes;
    for (int i = 1; i <= argumentCount; ++i) {
        const objects::Box* box = objects::objectBoxAt(L, i);
        argumentTypes +=
            (i > 1 ? ", " : "") + (box ? classNameOf(*box) : std::string(lua_typename(L, lua_type(L, i))));
    }
    throw ArgumentError("no function of this name takes ({})", argumentTypes);
}

}  // namespace detail

Module::Module(lua_State* L) : L(L) {
    lua_pushvalue(L, LUA_GLOBALSINDEX);
}

Module::Module(const Module& outer, const char* name) : L(outer.L) {
    pushInnerTable(L, name);
}

Module::~Module() {
    lua_pop(L, 1);
}

void Module::add(const char* name, NativeFunction function) const {
    lua_pushstring(L, name);
    lua_pushcfunction(L, function);
    lua_rawset(L, -3);
}

namespace {

int bindLazyClass(lua_State* L) {
    const auto bind = reinterpret_cast<void (*)(const Module&)>(lua_touserdata(L, lua_upvalueindex(3)));
    const Module globalModule(L);
    const Module module(globalModule, lua_tostring(L, lua_upvalueindex(1)));
    bind(module);
    lua_pushvalue(L, lua_upvalueindex(2));
    lua_rawget(L, -2);
    // Stores the class at index 1, since the destructors of `module` and `globalModule` pop the values at
    // the top.
    lua_replace(L, 1);
    return 0;
}

int requireLazyClass(lua_State* L) {
    lua_settop(L, 1);
    bindLazyClass(L);
    lua_settop(L, 1);
    return 1;
}

}  // namespace

void Module::addLazyClass(lua_State* L, const char* moduleName, const char* className,
                          void (*bind)(const Module&)) {
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "preload");
    lua_pushfstring(L, "%s.%s", moduleName, className);
    lua_pushstring(L, moduleName);
    lua_pushstring(L, className);
    lua_pushlightuserdata(L, reinterpret_cast<void*>(bind));
    lua_pushcclosure(L, &detail::guard<&requireLazyClass>, 3);
    lua_rawset(L, -3);
    lua_pop(L, 2);
}

}  // namespace engine::script
