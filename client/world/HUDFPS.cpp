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

float HUDFPS::average() const {
    if (rates.empty()) return 0;
    return std::accumulate(rates.begin(), rates.end(), 0.0f) / static_cast<float>(rates.size());
}

void HUDFPS::onEnabled() {
    measurementStart = engine::Clock::getInstance().realSeconds();
    frames = 0;
}

void HUDFPS::onUpdate() {
    ++frames;
    const double now = engine::Clock::getInstance().realSeconds();
    if (now - measurementStart < frameRateMeasurementSeconds) return;
    rates.push_back(static_cast<float>(frames / (now - measurementStart)));
    if (rates.size() > maxStoredFrameRates) rates.pop_front();
    measurementStart = now;
    frames = 0;
}

void HUDFPS::onDeveloperWindow(std::optional<engine::Key> pressed) {
    if (rates.empty()) return;
    engine::DeveloperWindow gui(pressed);
    gui.label({10, 10, 260, 30}, fmt::format("{:.1f} FPS ({:.1f})", fps(), average()));
}

}  // namespace client
