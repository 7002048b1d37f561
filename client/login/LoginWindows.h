#pragma once

namespace client {

/// Makes the windows of this folder known to the window manager. Once, at the start.
void addLoginWindows();

}  // namespace client
