#pragma once

#include "client/ui/windows/Window.h"

namespace client {

/// Hides the windows below while the login waits for a server, so that the player can't press anything in
/// them. It shows nothing itself.
class ActivityIndicatorWindow final : public Window {
public:
    ActivityIndicatorWindow() {
        _showClose = false;
        _showBg = false;
    }
};

}  // namespace client
