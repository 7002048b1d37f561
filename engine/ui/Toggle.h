#pragma once

#include "engine/ui/WidgetContainer.h"

#include <cstdint>

namespace engine {

class Widget;

/// A control that is on or off, like a check box. A click changes it.
class Toggle final : public WidgetContainer {
public:
    Handle<Widget> mark;  ///< the widget that is visible while the toggle is on

    bool isOn() const { return ownIsOn; }
    void isOn(bool value);

    /// Toggles with the same number form a group: at most one of them is on, and a click doesn't turn it off.
    /// 0 means that the toggle has no group.
    std::int32_t group = 0;
    /// Called with the new value before each change. If it returns false, the toggle doesn't change.
    Callback<bool(bool)> check;

protected:
    void onCreated() override;
    void onStarted() override { updateMark(); }
    void onDestroyed() override;
    void onClick() override;

private:
    void updateMark() const;

    bool ownIsOn = false;
};

}  // namespace engine
