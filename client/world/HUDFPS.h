#pragma once

#include "engine/scene/Component.h"

#include <cstdint>
#include <deque>
#include <optional>

namespace client {

/// Shows developers the frame rate in a corner of the screen: the latest one, measured over half a second of
/// real time, and the average of the last half minute.
class HUDFPS final : public engine::Component {
public:
    float fps() const { return frameRates.empty() ? 0 : frameRates.back(); }
    float averageFps() const;

protected:
    void onEnabled() override;
    void onUpdate() override;
    void onDeveloperWindow(std::optional<engine::Key> pressed) override;

private:
    double measurementStart = 0;  ///< in seconds of real time
    std::int32_t measuredFrames = 0;
    std::deque<float> frameRates;  ///< the oldest first
};

}  // namespace client
