#pragma once

#include "engine/ui/WidgetContainer.h"

#include <cstdint>

namespace engine {

class Widget;

/// On or off; a click changes it.
class Toggle final : public WidgetContainer {
public:
    Handle<Widget> mark;  ///< seen while it is on

    bool isOn() const { return on; }
    void isOn(bool value);

    /// At most one of a group is on, and a click on that one leaves it so. 0: it stands alone.
    std::int32_t group = 0;
    /// Asked before each change with the new value.
    Callback<bool(bool)> check;

protected:
    void onCreated() override;
    void onStarted() override { show(); }
    void onDestroyed() override;
    void onClick() override;

private:
    void show() const;

    bool on = false;
};

}  // namespace engine
