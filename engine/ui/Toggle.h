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

    /// Of the toggles with the same number at most one is on, and a click doesn't turn it off. 0: no group.
    std::int32_t group = 0;
    /// Called with the new value before each change; false prevents it.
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
