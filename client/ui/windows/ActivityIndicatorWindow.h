#pragma once

#include "client/ui/windows/Window.h"

namespace client {

/// Keeps the player from pressing anything while the login waits for a server. It shows nothing.
class ActivityIndicatorWindow final : public Window {
public:
    ActivityIndicatorWindow() {
        _showClose = false;
        _showBg = false;
    }
};

}  // namespace client
