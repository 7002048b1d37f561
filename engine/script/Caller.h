#pragma once

#include <string>

namespace engine::script {

/// Name and line of the script that has called the core, as in "market:12: ". Empty when there is none.
std::string caller();

}  // namespace engine::script
