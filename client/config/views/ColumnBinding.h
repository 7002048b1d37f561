#pragma once

#include "client/config/views/ConfigRow.h"
#include "engine/script/List.h"

#include <cstdint>

// Scripts see a column as a property, `.readOnlyField<&SkillConfigData::name>("name")`, and one with steps as
// a method, `.method<step<&SkillConfigData::getActionByStep>>("getActionByStep")`.

namespace engine::script::detail {

template <class T>
struct Member<client::Column<T>> {
    // Scripts get the row's own list, not a copy.
    static void push(lua_State* L, const client::Column<T>& column) {
        Member<T>::push(L, const_cast<T&>(column()));
    }
};

}  // namespace engine::script::detail

namespace client {

template <class View, class T>
View viewWith(StepColumn<T> View::*);

template <auto column>
constexpr auto step =
    [](const decltype(viewWith(column))& view, std::int32_t number) { return (view.*column)(number); };

}  // namespace client
