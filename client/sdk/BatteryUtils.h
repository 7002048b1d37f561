#pragma once

#include "engine/core/Value.h"
#include "engine/device/Device.h"
#include "engine/net/Network.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <optional>
#include <string>

namespace client {

/// Checks battery, network and clock once a second, so that the scripts can show them. If the player has
/// enabled it, this class also darkens the screen after some time without a touch, until the next touch.
class BatteryUtils final : public engine::Component {
public:
    // The brightness is a number from 0 to 1. The results are empty on systems other than Android, and on
    // phones without this setting.

    static std::optional<float> getSystemBrightness();
    /// The game's own brightness, or the brightness of the system if the game hasn't set one.
    static std::optional<float> getApplicationBrightness();
    static void setApplicationBrightness(float brightness);

protected:
    void onStarted() override { callRepeatedly(0, 1, &BatteryUtils::checkDevice); }

private:
    struct DeviceState {
        engine::Battery battery;
        engine::network::Reachability network = engine::network::Reachability::none;
        std::string time;  ///< "07:05"

        bool operator==(const DeviceState&) const = default;
        void saveToSettings() const;
    };
    struct ScreenDimmingSettings {
        std::int32_t delay;  ///< seconds without a touch until the screen darkens
        float brightness;
    };

    /// Called once a second. Raises events for changes, and darkens the screen if necessary.
    void checkDevice();
    void onScreenTouched();
    void readConfig();
    void updateAutoDarkState(const engine::Value& value) { isAutoDark = value.text() == "1"; }

    DeviceState lastReportedState;

    std::optional<ScreenDimmingSettings> dimmingSettings;  ///< empty until the tables are loaded
    bool isAutoDark = false;
    float lastTouchPosition = 0;
    double lastTouchTime = 0;  ///< a value of Clock::gameSeconds()
};

}  // namespace client
