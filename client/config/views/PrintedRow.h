#pragma once

#include <string>

namespace client {

/// A line for the log with the values that the core reads from a row. The kinds are skill, scene, effect,
/// room and building; another one throws engine::ArgumentError.
std::string printedRow(const std::string& kind, const std::string& id);

}  // namespace client
