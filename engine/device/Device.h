#pragma once

#include <string>

namespace engine {

enum class BatteryState { unknown = 0, charging = 1, discharging = 2, notCharging = 3, full = 4 };

struct Battery {
    float level = -1;  ///< 0 to 1, or -1 when unknown
    BatteryState state = BatteryState::unknown;

    bool operator==(const Battery&) const = default;
};

/// Asks the phone's Java side on Android, the system elsewhere.
Battery battery();

/// What the machine says about itself. Empty or 0 when unknown.
struct DeviceFacts {
    std::string model;
    std::string name;
    std::string uniqueId;  ///< the same at every start on this machine
    std::string processor;
    int memoryMb = 0;

    // The renderer fills these in as soon as it knows what it draws with.
    std::string graphicsName = "none";
    std::string graphicsType;
    std::string graphicsVendor;
    int graphicsVendorId = 0;
    std::string graphicsVersion;
    int graphicsMemoryMb = 0;
};

/// Read once, at the first call. Main thread only.
DeviceFacts& deviceFacts();

/// The text that other programs paste. Empty without one; writing an empty text clears it. Needs the window.
std::string clipboardText();
void clipboardText(const std::string& text);

}  // namespace engine
