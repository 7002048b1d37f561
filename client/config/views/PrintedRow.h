#pragma once

#include <string>

namespace client {

/// What the core reads in a row, in one line for people. The kinds are skill, scene, effect, room and
/// building; another one throws engine::ArgumentError.
std::string printedRow(const std::string& kind, const std::string& id);

}  // namespace client
