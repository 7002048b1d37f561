#include "engine/script/List.h"

#include "engine/script/BoundClass.h"
#include "engine/script/Internal.h"

#include <new>

namespace engine::script::lists {
namespace {

/// Each ContainerBox contains the address of this constant, which distinguishes the box from the Lua values
/// of other libraries.
constexpr char containerTypeMark = 0;

ContainerBox& selfContainerBox(lua_State* L) {
    ContainerBox* box = containerBoxAt(L, 1);
    if (!box) stack::throwBadArgument(L, 1, "list or map");
    if (box->isOwnerDestroyed()) throw MissingObjectError("the object that this list belongs to is gone");
    return *box;
}

ContainerBox& selfList(lua_State* L) {
    ContainerBox& box = selfContainerBox(L);
    if (!box.operations->push) stack::throwBadArgument(L, 1, "list");
    return box;
}

ContainerBox& selfMap(lua_State* L) {
    ContainerBox& box = selfContainerBox(L);
    if (!box.operations->pushValueByKey) stack::throwBadArgument(L, 1, "map");
    return box;
}

/// Reads a position, which must be less than `end`.
std::size_t readPosition(lua_State* L, int index, std::size_t end) {
    const std::int64_t position = Convert<std::int64_t>::read(L, index);
    if (position < 0 || static_cast<std::size_t>(position) >= end)
        throw ArgumentError("position {} of a list of {}", position, end);
    return static_cast<std::size_t>(position);
}

/// Number of elements, or 0 if a script has destroyed the owner of the list meanwhile.
std::size_t count(const ContainerBox& box) {
    return box.isOwnerDestroyed() ? 0 : box.operations->count(box.container.get());
}

int add(lua_State* L) {
    const ContainerBox& box = selfList(L);
    box.operations->insert(L, box.container.get(), count(box), 2);
    return 0;
}
int insert(lua_State* L) {
    const ContainerBox& box = selfList(L);
    box.operations->insert(L, box.container.get(), readPosition(L, 2, count(box) + 1), 3);
    return 0;
}
int remove(lua_State* L) {
    const ContainerBox& box = selfContainerBox(L);
    if (box.operations->eraseByKey) {
        lua_pushboolean(L, box.operations->eraseByKey(L, box.container.get(), 2));
        return 1;
    }
    const std::size_t foundPosition = box.operations->find(L, box.container.get(), 2);
    const bool wasFound = foundPosition < count(box);
    if (wasFound) box.operations->erase(box.container.get(), foundPosition);
    lua_pushboolean(L, wasFound);
    return 1;
}
int removeAt(lua_State* L) {
    const ContainerBox& box = selfList(L);
    box.operations->erase(box.container.get(), readPosition(L, 2, count(box)));
    return 0;
}
int clear(lua_State* L) {
    const ContainerBox& box = selfContainerBox(L);
    box.operations->clear(box.container.get());
    return 0;
}
int contains(lua_State* L) {
    const ContainerBox& box = selfContainerBox(L);
    if (box.operations->pushValueByKey)
        lua_pushboolean(L, box.operations->pushValueByKey(L, box.container.get(), 2));
    else
        lua_pushboolean(L, box.operations->find(L, box.container.get(), 2) < count(box));
    return 1;
}
int find(lua_State* L) {
    const ContainerBox& box = selfList(L);
    const Function test = Convert<Function>::read(L, 2);
    for (std::size_t i = 0; i < count(box); ++i) {
        box.operations->push(L, box.container.get(), i);
        if (test.call<bool>(StackValue{lua_gettop(L)})) return 1;
        lua_pop(L, 1);
    }
    return 0;
}
int forEach(lua_State* L) {
    const ContainerBox& box = selfContainerBox(L);
    const Function step = Convert<Function>::read(L, 2);
    if (box.operations->pushEntries) {
        box.operations->pushEntries(L, box.container.get());
        const int entriesIndex = lua_gettop(L);
        for (std::size_t i = 1; i < lua_objlen(L, entriesIndex); i += 2) {
            stack::getEntry(L, entriesIndex, i);
            stack::getEntry(L, entriesIndex, i + 1);
            step.call(StackValue{lua_gettop(L) - 1}, StackValue{lua_gettop(L)});
            lua_pop(L, 2);
        }
        return 0;
    }
    for (std::size_t i = 0; i < count(box); ++i) {
        box.operations->push(L, box.container.get(), i);
        step.call(StackValue{lua_gettop(L)});
        lua_pop(L, 1);
    }
    return 0;
}
int sort(lua_State* L) {
    const ContainerBox& box = selfList(L);
    box.operations->sort(box, Convert<Function>::read(L, 2));
    return 0;
}
int get(lua_State* L) {
    const ContainerBox& box = selfMap(L);
    return box.operations->pushValueByKey(L, box.container.get(), 2);
}
int set(lua_State* L) {
    const ContainerBox& box = selfMap(L);
    box.operations->assignByKey(L, box.container.get(), 2, 3);
    return 0;
}

int readElementOrMember(lua_State* L) {
    const ContainerBox& box = selfContainerBox(L);
    if (lua_type(L, 2) == LUA_TNUMBER && box.operations->push) {
        box.operations->push(L, box.container.get(), readPosition(L, 2, count(box)));
        return 1;
    }
    if (lua_type(L, 2) == LUA_TSTRING) {
        const std::string_view name = stack::readText(L, 2);
        if (name == "count") {
            lua_pushnumber(L, static_cast<double>(count(box)));
            return 1;
        }
        lua_pushvalue(L, 2);
        lua_rawget(L, lua_upvalueindex(1));
        if (!lua_isnil(L, -1)) return 1;
        throw ArgumentError("a {} has no member '{}'", box.operations->push ? "list" : "map", name);
    }
    stack::throwBadArgument(L, 2, "position or member name");
}
int writeElement(lua_State* L) {
    const ContainerBox& box = selfList(L);
    box.operations->assign(L, box.container.get(), readPosition(L, 2, count(box)), 3);
    return 0;
}
int length(lua_State* L) {
    lua_pushnumber(L, static_cast<double>(count(selfContainerBox(L))));
    return 1;
}
int destroyContainerBox(lua_State* L) {
    if (ContainerBox* box = containerBoxAt(L, 1)) {
        box->~ContainerBox();
        box->mark = nullptr;
    }
    return 0;
}

constexpr luaL_Reg members[]{
    {"add", &detail::guard<&add>},       {"insert", &detail::guard<&insert>},
    {"remove", &detail::guard<&remove>}, {"removeAt", &detail::guard<&removeAt>},
    {"clear", &detail::guard<&clear>},   {"contains", &detail::guard<&contains>},
    {"find", &detail::guard<&find>},     {"forEach", &detail::guard<&forEach>},
    {"sort", &detail::guard<&sort>},     {"get", &detail::guard<&get>},
    {"set", &detail::guard<&set>},       {nullptr, nullptr},
};

}  // namespace

ContainerBox* containerBoxAt(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TUSERDATA || lua_objlen(L, index) != sizeof(ContainerBox)) return nullptr;
    auto* box = static_cast<ContainerBox*>(lua_touserdata(L, index));
    return box->mark == &containerTypeMark ? box : nullptr;
}

std::shared_ptr<void> containerAt(lua_State* L, int index, const Operations& operations) {
    const ContainerBox* box = containerBoxAt(L, index);
    if (!box || box->operations != &operations) return nullptr;
    return box->isOwnerDestroyed() ? nullptr : box->container;
}

ArgumentFit fit(lua_State* L, int index, const Operations& operations) {
    if (lua_isnoneornil(L, index)) return ArgumentFit::converted;
    if (!lua_istable(L, index))
        return containerAt(L, index, operations) ? ArgumentFit::exact : ArgumentFit::none;
    lua_rawgeti(L, index, 1);
    const bool isList = !lua_isnil(L, -1);
    lua_pop(L, 1);
    return isList == (operations.push != nullptr) ? ArgumentFit::exact : ArgumentFit::converted;
}

void push(lua_State* L, const Operations& operations, std::shared_ptr<void> container, Tracked* owner) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, detail::objectsKey);
    lua_pushlightuserdata(L, container.get());
    lua_rawget(L, -2);
    const ContainerBox* existingBox = containerBoxAt(L, -1);
    // If this Lua value belongs to an earlier list that had the same address, a new value is made.
    if (!existingBox || existingBox->operations != &operations ||
        (owner && existingBox->owner != Handle<Tracked>(owner))) {
        lua_pop(L, 1);
        void* address = container.get();
        new (lua_newuserdata(L, sizeof(ContainerBox)))
            ContainerBox{&containerTypeMark, &operations, std::move(container), owner, owner != nullptr};
        lua_rawgeti(L, LUA_REGISTRYINDEX, detail::listMetatableKey);
        lua_setmetatable(L, -2);
        lua_pushlightuserdata(L, address);
        lua_pushvalue(L, -2);
        lua_rawset(L, -4);
    }
    lua_remove(L, -2);
}

std::shared_ptr<ValueList> valueListAt(lua_State* L, int index) {
    const ContainerBox* box = containerBoxAt(L, index);
    if (!box || !box->operations->push) return nullptr;
    if (auto values = containerAt(L, index, ListOperations<Value>::operations))
        return std::static_pointer_cast<ValueList>(values);
    auto copy = std::make_shared<ValueList>();
    for (std::size_t i = 0; i < count(*box); ++i) {
        box->operations->push(L, box->container.get(), i);
        copy->push_back(stack::readValue(L, -1));
        lua_pop(L, 1);
    }
    return copy;
}

void pushContainerField(lua_State* L, const Operations& operations, void* container) {
    const objects::Box* owner = objects::objectBoxAt(L, 1);
    if (owner && owner->sharedObject)
        push(L, operations, std::shared_ptr<void>(owner->sharedObject, container));
    else
        push(L, operations, std::shared_ptr<void>(std::shared_ptr<void>(), container),
             owner ? owner->trackedObject.get() : nullptr);
}

}  // namespace engine::script::lists

void engine::script::detail::registerLists(lua_State* L) {
    using namespace engine::script::lists;
    lua_newtable(L);
    lua_newtable(L);
    luaL_register(L, nullptr, members);
    lua_pushcclosure(L, &guard<&readElementOrMember>, 1);
    lua_setfield(L, -2, "__index");
    lua_pushcfunction(L, &guard<&writeElement>);
    lua_setfield(L, -2, "__newindex");
    lua_pushcfunction(L, &guard<&length>);
    lua_setfield(L, -2, "__len");
    lua_pushcfunction(L, &guard<&destroyContainerBox>);
    lua_setfield(L, -2, "__gc");
    lua_pushboolean(L, false);  // hides the metatable: a script calling "__gc" would break a list in use
    lua_setfield(L, -2, "__metatable");
    lua_rawseti(L, LUA_REGISTRYINDEX, listMetatableKey);
}
