#include "client/login/roles/GateRole.h"

#include "engine/script/Reference.h"

namespace client {
namespace {

using engine::Value;
using engine::script::Table;

/// Returns the Lua table that the value contains, or an empty Table if it contains something else.
Table asTable(const Value& value) {
    return value.kind() == Value::Kind::table ? Table(value.asScriptValue()) : Table();
}

/// Reads a role from a GateRole or a Lua table. Null for any other value.
std::shared_ptr<GateRole> readRole(const Value& entry) {
    const Table table = asTable(entry);
    if (!table) return entry.asShared<GateRole>();
    ProtoGateRole role;
    role.role_id = table.get<std::int64_t>("role_id");
    role.name = table.get<std::string>("name");
    role.level = table.get<std::int32_t>("level");
    role.career = table.get<std::int32_t>("career");
    return engine::make<GateRole>(std::move(role));
}

}  // namespace

std::vector<std::shared_ptr<GateRole>> GateRole::readRoles(const Value& list) {
    engine::ValueList entries;
    if (const auto values = list.asList()) entries = *values;
    const Table table = asTable(list);
    for (std::size_t i = 1; i <= table.length(); ++i) entries.push_back(table.at<Value>(i));

    std::vector<std::shared_ptr<GateRole>> roles;
    for (const Value& entry : entries)
        if (auto role = readRole(entry)) roles.push_back(std::move(role));
    return roles;
}

}  // namespace client
