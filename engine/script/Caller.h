#pragma once

#include <string>

namespace engine::script {

/// Name and line of the script that calls the current C++ function, like "market:12: ", or an empty text.
std::string callerLocation();

}  // namespace engine::script
