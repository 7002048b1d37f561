#pragma once

#include "client/config/views/ConfigRow.h"
#include "engine/script/List.h"

#include <cstdint>

// How to bind the columns of a class like SkillConfigData for scripts. A Column becomes a property, with
// `.readOnlyField<&SkillConfigData::name>("name")`. A ListColumn becomes a method, with
// `.method<elementGetter<&SkillConfigData::getActionByStep>>("getActionByStep")`.

namespace engine::script::detail {

template <class T>
struct FieldAccess<client::Column<T>> {
    // If the column contains a list, scripts get the original list, not a copy.
    static void push(lua_State* L, const client::Column<T>& column) {
        FieldAccess<T>::push(L, const_cast<T&>(column()));
    }
};

}  // namespace engine::script::detail

namespace client {

template <class View, class T>
View classOfColumn(ListColumn<T> View::*);

template <auto column>
constexpr auto elementGetter =
    [](const decltype(classOfColumn(column))& view, std::int32_t index) { return (view.*column)(index); };

}  // namespace client
