#pragma once

#include <string>

namespace engine {

enum class BatteryState { unknown = 0, charging = 1, discharging = 2, notCharging = 3, full = 4 };

struct Battery {
    float level = -1;  ///< from 0 to 1, or -1 if unknown
    BatteryState state = BatteryState::unknown;

    bool operator==(const Battery&) const = default;
};

/// Reads the state of the battery: on Android from the phone's Java side, elsewhere from the system.
Battery battery();

/// Information about this machine. Unknown texts are empty, and unknown numbers are 0.
struct DeviceInfo {
    std::string model;
    std::string name;
    std::string uniqueId;  ///< the same at every start on this machine
    std::string processor;
    int memoryMb = 0;

    // The renderer sets these texts when it has found the graphics device. The numbers stay 0.
    std::string graphicsName = "none";
    std::string graphicsType;
    std::string graphicsVendor;
    int graphicsVendorId = 0;
    std::string graphicsVersion;
    int graphicsMemoryMb = 0;
};

/// The information is read at the first call. Main thread only.
DeviceInfo& deviceInfo();

/// The text in the system's clipboard; empty if there is none. Setting an empty text clears the clipboard.
/// Both functions need the Window.
std::string clipboardText();
void clipboardText(const std::string& text);

}  // namespace engine
