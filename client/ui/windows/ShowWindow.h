#pragma once

#include "engine/core/Value.h"

#include <string>

namespace client {

// These ask the window manager by the event "WIN_SHOW_HIDE". It knows all windows by name. Main thread only.

/// `data` is what the window is to show. A window that is open already gets the new data.
void openWindow(const std::string& name, const engine::Value& data = {});
void closeWindow(const std::string& name);

}  // namespace client
