#pragma once

#include <string>

namespace engine::script {

/// Where the script stands that has called the core, "market:12: ", for a warning. Empty when none has.
std::string caller();

}  // namespace engine::script
