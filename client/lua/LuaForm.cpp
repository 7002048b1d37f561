#include "client/lua/LuaForm.h"

#include "engine/core/Error.h"
#include "engine/script/Reference.h"

namespace client {
namespace {

using engine::Json;
using engine::Value;
using engine::script::Table;

Json::Members jsonMembersFromTable(const Table& table, int depth) {
    constexpr int maxDepth = 20;
    if (depth > maxDepth) throw engine::ArgumentError("a table for a server holds itself");
    Json::Members members;
    for (const Value& key : table.keys()) {
        const Value value = table.get(key);
        members.set(key.text(), value.asInt64()     ? Json(*value.asInt64())
                                : value.asDouble()  ? Json(*value.asDouble())
                                : value.asBoolean() ? Json(*value.asBoolean())
                                : value.kind() == Value::Kind::table
                                    ? Json(jsonMembersFromTable(Table(value.asScriptValue()), depth + 1))
                                    : Json(value.text()));
    }
    return members;
}

}  // namespace

Json::Members jsonFromTable(const Table& table) {
    return jsonMembersFromTable(table, 0);
}

}  // namespace client
