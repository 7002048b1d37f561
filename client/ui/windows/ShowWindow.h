#pragma once

#include "engine/core/Value.h"

#include <string>

namespace client {

// These functions raise the event "WIN_SHOW_HIDE". WindowMananger then opens or closes the window with this
// name. Main thread only.

/// Passes `data` to the window. If the window is open already, it gets the new data.
void openWindow(const std::string& name, const engine::Value& data = {});
void closeWindow(const std::string& name);

}  // namespace client
