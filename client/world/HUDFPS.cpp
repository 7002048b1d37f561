#include "client/world/HUDFPS.h"

#include "engine/app/Clock.h"
#include "engine/ui/DeveloperWindow.h"

#include <fmt/format.h>

#include <numeric>

namespace client {
namespace {

constexpr double frameRateMeasurementSeconds = 0.5;
constexpr std::size_t maxStoredFrameRates = 60;

}  // namespace

float HUDFPS::averageFps() const {
    if (frameRates.empty()) return 0;
    return std::accumulate(frameRates.begin(), frameRates.end(), 0.0f) /
           static_cast<float>(frameRates.size());
}

void HUDFPS::onEnabled() {
    measurementStart = engine::Clock::getInstance().realSeconds();
    measuredFrames = 0;
}

void HUDFPS::onUpdate() {
    ++measuredFrames;
    const double now = engine::Clock::getInstance().realSeconds();
    if (now - measurementStart < frameRateMeasurementSeconds) return;
    frameRates.push_back(static_cast<float>(measuredFrames / (now - measurementStart)));
    if (frameRates.size() > maxStoredFrameRates) frameRates.pop_front();
    measurementStart = now;
    measuredFrames = 0;
}

void HUDFPS::onDeveloperWindow(std::optional<engine::Key> pressed) {
    if (frameRates.empty()) return;
    engine::DeveloperWindow gui(pressed);
    gui.label({10, 10, 260, 30}, fmt::format("{:.1f} FPS ({:.1f})", fps(), averageFps()));
}

}  // namespace client
