#pragma once

#include "engine/core/Json.h"

namespace engine::script {
class Table;
}

namespace client {

/// A form or a record for a server, as a script writes it in a table: every key is the text of a name,
/// also 1.
engine::Json::Members formOf(const engine::script::Table& table);

}  // namespace client
