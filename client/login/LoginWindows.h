#pragma once

namespace client {

/// Registers the login windows with the window manager. Called once, when the client starts.
void registerLoginWindows();

}  // namespace client
