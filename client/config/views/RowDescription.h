#pragma once

#include <string>

namespace client {

/// Describes a row of the scripts' tables in one line for the log. `kind` is "skill", "scene", "effect",
/// "room" or "building". Any other kind throws engine::ArgumentError.
std::string describeRow(const std::string& kind, const std::string& id);

}  // namespace client
