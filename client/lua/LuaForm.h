#pragma once

#include "engine/core/Json.h"

namespace engine::script {
class Table;
}

namespace client {

/// Converts a script's table to JSON, for a request to a server. All keys become texts: 1 is "1".
engine::Json::Members jsonFromTable(const engine::script::Table& table);

}  // namespace client
