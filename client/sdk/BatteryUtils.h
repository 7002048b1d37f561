#pragma once

#include "engine/core/Value.h"
#include "engine/device/Device.h"
#include "engine/net/Network.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <optional>
#include <string>

namespace client {

/// Looks at the device once a second: battery, network and clock, which the scripts show. Left alone for a
/// while, the screen goes dark until the next touch, if the player wants that.
class BatteryUtils final : public engine::Component {
public:
    // From 0 to 1, on Android only; elsewhere none, and on phones that don't tell.

    static std::optional<float> getSystemBrightness();
    /// The system's, as long as the game has none of its own.
    static std::optional<float> getApplicationBrightness();
    static void setApplicationBrightness(float brightness);

protected:
    void onStarted() override { callRepeatedly(0, 1, &BatteryUtils::look); }

private:
    struct State {
        engine::Battery battery;
        engine::network::Reachability network = engine::network::Reachability::none;
        std::string time;  ///< "07:05"

        bool operator==(const State&) const = default;
        void store() const;
    };
    struct Dark {
        std::int32_t delay;  ///< seconds without a touch
        float brightness;
    };

    void look();
    void onTouched();
    void readConfig();
    void updateAutoDarkState(const engine::Value& value) { isAutoDark = value.text() == "1"; }

    State published;

    std::optional<Dark> dark;  ///< once the tables are there
    bool isAutoDark = false;
    float lastTouchPosition = 0;
    double lastTouchTime = 0;  ///< in game time
};

}  // namespace client
