#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/script/BoundClass.h"
#include "engine/script/Reference.h"
#include "engine/script/Stack.h"

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

namespace engine::script {

/// Lets scripts use C++ lists and maps without copying them: scripts and C++ code see each other's changes.
/// Positions count from 0.
///
///     list.count  list[0]  list[0] = x  list:add(x)  list:insert(0, x)  list:remove(x)  list:removeAt(0)
///     list:clear()  list:contains(x)  list:find(test)  list:forEach(step)  list:sort(isLess)
///     map.count  map:get(key)  map:set(key, x)  map:remove(key)  map:contains(key)  map:clear()
///     map:forEach(step)
namespace lists {

struct Operations;

/// The content of a Lua value that stands for a C++ list or map. If an engine object owns the list or map,
/// both may be destroyed before the Lua value.
struct ContainerBox {
    const void* mark;
    const Operations* operations;
    std::shared_ptr<void> container;
    Handle<Tracked> owner;
    bool hasOwner;

    bool isOwnerDestroyed() const { return hasOwner && !owner; }
};

/// Functions for all lists or maps of one type. Elements and keys are passed by their index on the Lua stack.
struct Operations {
    std::size_t (*count)(const void* container);
    void (*clear)(void* container);

    // These functions are set only for lists. Their callers have checked the positions.
    void (*push)(lua_State* L, void* container, std::size_t position) = nullptr;
    void (*assign)(lua_State* L, void* container, std::size_t position, int index) = nullptr;
    void (*insert)(lua_State* L, void* container, std::size_t position, int index) = nullptr;
    void (*erase)(void* container, std::size_t position) = nullptr;
    /// Returns the position of the value, or the list's size if it isn't in the list.
    std::size_t (*find)(lua_State* L, const void* container, int index) = nullptr;
    void (*sort)(const ContainerBox& box, const Function& isLess) = nullptr;

    // These functions are set only for maps.
    bool (*pushValueByKey)(lua_State* L, void* container, int key) = nullptr;
    void (*assignByKey)(lua_State* L, void* container, int key, int index) = nullptr;
    bool (*eraseByKey)(lua_State* L, void* container, int key) = nullptr;
    /// Pushes a table: key, value, key, value, ...
    void (*pushEntries)(lua_State* L, void* container) = nullptr;
};

ContainerBox* containerBoxAt(lua_State* L, int index);
/// Returns the list or map at this stack index. Returns null if the value there isn't one with these
/// operations, or if the object that owned it is destroyed.
std::shared_ptr<void> containerAt(lua_State* L, int index, const Operations& operations);
void push(lua_State* L, const Operations& operations, std::shared_ptr<void> container,
          Tracked* owner = nullptr);
/// Returns the list at this stack index if it is a ValueList, or else a copy of it as a ValueList. Null if
/// the value isn't a list.
std::shared_ptr<ValueList> valueListAt(lua_State* L, int index);
/// Pushes a list or map that is a field of the object at stack index 1. If there is no object, the list or
/// map is a variable of a class.
void pushContainerField(lua_State* L, const Operations& operations, void* container);

template <class T>
struct ListOperations {
    using List = std::vector<T>;
    static List& as(void* container) { return *static_cast<List*>(container); }
    static const List& as(const void* container) { return *static_cast<const List*>(container); }

    static std::size_t count(const void* container) { return as(container).size(); }
    static void clear(void* container) { as(container).clear(); }
    static void push(lua_State* L, void* container, std::size_t position) {
        Convert<T>::push(L, as(container)[position]);
    }
    static void assign(lua_State* L, void* container, std::size_t position, int index) {
        T value = Convert<T>::read(L, index);
        as(container)[position] = std::move(value);
    }
    static void insert(lua_State* L, void* container, std::size_t position, int index) {
        T value = Convert<T>::read(L, index);
        as(container).insert(as(container).begin() + static_cast<std::ptrdiff_t>(position), std::move(value));
    }
    static void erase(void* container, std::size_t position) {
        as(container).erase(as(container).begin() + static_cast<std::ptrdiff_t>(position));
    }
    static std::size_t find(lua_State* L, const void* container, int index) {
        const List& list = as(container);
        return static_cast<std::size_t>(std::find(list.begin(), list.end(), Convert<T>::read(L, index)) -
                                        list.begin());
    }
    static void sort(const ContainerBox& box, const Function& isLess) {
        // Sorts a copy, since isLess() may fail, change the list or destroy its owner. Uses merge sort, since
        // std::sort would read outside the list if isLess() contradicts itself.
        List sorted = as(box.container.get());
        List merged(sorted.size());
        const auto less = [&](const T& left, const T& right) { return isLess.call<bool>(left, right); };
        for (std::size_t width = 1; width < sorted.size(); width *= 2) {
            const auto iteratorAt = [&](std::size_t i) {
                return sorted.begin() + static_cast<std::ptrdiff_t>(std::min(i, sorted.size()));
            };
            auto out = merged.begin();
            for (std::size_t i = 0; i < sorted.size(); i += 2 * width)
                out = std::merge(iteratorAt(i), iteratorAt(i + width), iteratorAt(i + width),
                                 iteratorAt(i + 2 * width), out, less);
            sorted.swap(merged);
        }
        if (!box.isOwnerDestroyed()) as(box.container.get()) = std::move(sorted);
    }

    static constexpr Operations operations{&count, &clear, &push, &assign, &insert, &erase, &find, &sort};
};

template <class Map>
struct MapOperations {
    using Key = std::remove_const_t<typename Map::value_type::first_type>;
    using Content = typename Map::value_type::second_type;
    static Map& as(void* container) { return *static_cast<Map*>(container); }

    static std::size_t count(const void* container) { return static_cast<const Map*>(container)->size(); }
    static void clear(void* container) { as(container).clear(); }
    static bool pushValueByKey(lua_State* L, void* container, int keyIndex) {
        const auto found = as(container).find(Convert<Key>::read(L, keyIndex));
        if constexpr (std::is_pointer_v<std::remove_const_t<decltype(found)>>) {
            if (!found) return false;
            Convert<Content>::push(L, *found);
        } else {
            if (found == as(container).end()) return false;
            Convert<Content>::push(L, found->second);
        }
        return true;
    }
    static void assignByKey(lua_State* L, void* container, int keyIndex, int index) {
        Content value = Convert<Content>::read(L, index);
        as(container)[Convert<Key>::read(L, keyIndex)] = std::move(value);
    }
    static bool eraseByKey(lua_State* L, void* container, int keyIndex) {
        if constexpr (requires { as(container).remove(Convert<Key>::read(L, keyIndex)); })
            return as(container).remove(Convert<Key>::read(L, keyIndex));
        else
            return as(container).erase(Convert<Key>::read(L, keyIndex)) > 0;
    }
    static void pushEntries(lua_State* L, void* container) {
        stack::newTable(L);
        const int tableIndex = stack::absoluteIndex(L, -1);
        std::size_t position = 0;
        for (const auto& [key, value] : as(container)) {
            Convert<Key>::push(L, key);
            stack::setEntry(L, tableIndex, ++position);
            Convert<Content>::push(L, value);
            stack::setEntry(L, tableIndex, ++position);
        }
    }

    static constexpr Operations operations{&count,          &clear,       nullptr,     nullptr,
                                           nullptr,         nullptr,      nullptr,     nullptr,
                                           &pushValueByKey, &assignByKey, &eraseByKey, &pushEntries};
};

template <class T>
std::vector<T> readList(lua_State* L, int index) {
    if (const auto list = containerAt(L, index, ListOperations<T>::operations))
        return *static_cast<std::vector<T>*>(list.get());
    if (stack::isNil(L, index)) return {};
    if (!stack::isTable(L, index)) stack::throwBadArgument(L, index, "list");
    index = stack::absoluteIndex(L, index);
    std::vector<T> list(stack::length(L, index));
    for (std::size_t i = 0; i < list.size(); ++i) {
        stack::getEntry(L, index, i + 1);
        list[i] = Convert<T>::read(L, -1);
        stack::pop(L, 1);
    }
    return list;
}

template <class Map>
Map readMap(lua_State* L, int index) {
    if (const auto map = containerAt(L, index, MapOperations<Map>::operations))
        return *static_cast<Map*>(map.get());
    Map map;
    if (stack::isNil(L, index)) return map;
    if (!stack::isTable(L, index)) stack::throwBadArgument(L, index, "map");
    index = stack::absoluteIndex(L, index);
    stack::pushNil(L);
    while (stack::next(L, index)) {
        // Reads a copy of the key: reading a number as a text would replace it on the stack, where next()
        // needs it.
        stack::pushCopy(L, -2);
        auto key = Convert<typename MapOperations<Map>::Key>::read(L, -1);
        stack::pop(L, 1);
        map[std::move(key)] = Convert<typename MapOperations<Map>::Content>::read(L, -1);
        stack::pop(L, 1);
    }
    return map;
}

/// How well a Lua value fits a C++ parameter that is a list or map. A Lua table with an entry 1 counts as a
/// list, and any other table as a map.
ArgumentFit fit(lua_State* L, int index, const Operations& operations);

template <class Container>
struct ContainerOperations;
template <class T>
struct ContainerOperations<std::vector<T>> : ListOperations<T> {
    static std::vector<T> copy(lua_State* L, int index) { return readList<T>(L, index); }
};
template <class Map>
struct MapOperationsWithCopy : MapOperations<Map> {
    static Map copy(lua_State* L, int index) { return readMap<Map>(L, index); }
};
template <class Key, class T>
struct ContainerOperations<std::map<Key, T>> : MapOperationsWithCopy<std::map<Key, T>> {};
template <class Key, class T>
struct ContainerOperations<std::unordered_map<Key, T>> : MapOperationsWithCopy<std::unordered_map<Key, T>> {};
template <class Key, class T>
struct ContainerOperations<OrderedMap<Key, T>> : MapOperationsWithCopy<OrderedMap<Key, T>> {};

template <class T>
concept Container = requires {
    ContainerOperations<T>::operations;
};

}  // namespace lists

/// A list or map that is passed by value is copied.
template <lists::Container T>
struct Convert<T> {
    static T read(lua_State* L, int index) { return lists::ContainerOperations<T>::copy(L, index); }
    static void push(lua_State* L, const T& value) {
        lists::push(L, lists::ContainerOperations<T>::operations, std::make_shared<T>(value));
    }
    static ArgumentFit fit(lua_State* L, int index) {
        return lists::fit(L, index, lists::ContainerOperations<T>::operations);
    }
};

/// A list or map that is passed by std::shared_ptr is shared by scripts and C++ code. A Lua table is
/// converted to a new list or map.
template <lists::Container T>
struct Convert<std::shared_ptr<T>> {
    static std::shared_ptr<T> read(lua_State* L, int index) {
        if (auto container = lists::containerAt(L, index, lists::ContainerOperations<T>::operations))
            return std::static_pointer_cast<T>(container);
        if (stack::isNil(L, index)) return nullptr;
        return std::make_shared<T>(Convert<T>::read(L, index));
    }
    static void push(lua_State* L, const std::shared_ptr<T>& value) {
        value ? lists::push(L, lists::ContainerOperations<T>::operations, value) : stack::pushNil(L);
    }
    static ArgumentFit fit(lua_State* L, int index) {
        return lists::fit(L, index, lists::ContainerOperations<T>::operations);
    }
};

namespace detail {

template <lists::Container T>
struct FieldAccess<T> {
    static void push(lua_State* L, T& value) {
        lists::pushContainerField(L, lists::ContainerOperations<T>::operations, &value);
    }
    static void assign(lua_State* L, T& value) { value = Convert<T>::read(L, stack::count(L)); }
};

}  // namespace detail

/// Makes a list for a script: `library.collections.Int32List()` or, from a Lua table, `Int32List({1, 2, 3})`.
template <class T>
std::shared_ptr<std::vector<T>> makeList(std::shared_ptr<std::vector<T>> entries) {
    return entries ? std::move(entries) : std::make_shared<std::vector<T>>();
}

}  // namespace engine::script
