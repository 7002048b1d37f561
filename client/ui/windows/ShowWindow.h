#pragma once

#include "engine/core/Value.h"

#include <string>

namespace client {

// Windows are known by their names; the event "WIN_SHOW_HIDE" reaches whoever shows them. Main thread only.

/// With what the window is to show. One that is open gets the new data.
void openWindow(const std::string& name, const engine::Value& data = {});
void closeWindow(const std::string& name);

}  // namespace client
