#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <string>
#include <unordered_map>

namespace client {

/// Opens and closes the windows that the event "WIN_SHOW_HIDE" names. So far there are none to be seen: the
/// log tells what opens, and whoever stands in for the player presses the buttons of the message box here.
/// Main thread only.
class WindowMananger : public engine::Permanent {
public:
    static WindowMananger& getInstance();

    static constexpr const char* messageBox = "TipsWindow";

    /// Once the UI root is there. Again changes nothing.
    void init();

    bool isWindowShowing(const std::string& winName) const { return showList.contains(winName); }
    void setWindowVisible(const std::string& /*winName*/, bool /*isVisible*/) {}
    void removeAllWindow() { showList.clear(); }

    /// False when there is no box, or when it has no such button.
    enum class Button { confirm, cancel };
    bool pressTips(Button button);

private:
    WindowMananger() = default;
    void onWinShowHide(const engine::Value& param);
    void openWindow(const std::string& winName, const engine::Value& data);

    std::unordered_map<std::string, engine::Value> showList;  // with the latest data
};

}  // namespace client
