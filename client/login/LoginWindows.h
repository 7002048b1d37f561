#pragma once

namespace client {

/// Called once, when the client starts.
void registerLoginWindows();

}  // namespace client
