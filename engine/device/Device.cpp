#include "engine/device/Device.h"

#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/java/Java.h"

#include <SDL.h>
#include <unistd.h>

namespace engine {
namespace {

std::string firstLineOfFile(const std::string& path) {
    try {
        const std::string text = files::read(path);
        return text.substr(0, text.find('\n'));
    } catch (const FileError&) {
        return "";
    }
}

std::string processorName() {
    try {
        const std::string text = files::read("/proc/cpuinfo");
        const std::string label = "model name\t: ";
        const std::size_t start = text.find(label);
        if (start == std::string::npos) return "";
        const std::size_t end = text.find('\n', start);
        return text.substr(start + label.size(), end - start - label.size());
    } catch (const FileError&) {
        return "";
    }
}

/// A hash of the system's own id, because that id itself must not leave the machine.
std::string machineId() {
    const std::string systemId = firstLineOfFile("/etc/machine-id");
    return systemId.empty() ? "" : toHex(md5("game client " + systemId));
}

std::string hostName() {
    char name[256] = "";
    gethostname(name, sizeof(name) - 1);
    return name;
}

Battery phoneBattery() {
    const auto filter =
        java::create("android.content.IntentFilter", {"android.intent.action.BATTERY_CHANGED"});
    const auto intent = java::activity()->callReturningObject("registerReceiver", {nullptr, filter});
    const auto extra = [&](const char* name) {
        return intent->call("getIntExtra", {name, -1}).asInt32().value_or(-1);
    };

    constexpr BatteryState states[] = {BatteryState::unknown,     BatteryState::unknown,
                                       BatteryState::charging,    BatteryState::discharging,
                                       BatteryState::notCharging, BatteryState::full};
    const int level = extra("level");
    const int scale = extra("scale");
    const int status = extra("status");
    return {level < 0 || scale <= 0 ? -1 : static_cast<float>(level) / static_cast<float>(scale),
            status < 0 || status > 5 ? BatteryState::unknown : states[status]};
}

Battery desktopBattery() {
    int percent = -1;
    const SDL_PowerState state = SDL_GetPowerInfo(nullptr, &percent);
    Battery battery;
    if (percent >= 0) battery.level = static_cast<float>(percent) / 100;
    if (state == SDL_POWERSTATE_ON_BATTERY) battery.state = BatteryState::discharging;
    if (state == SDL_POWERSTATE_CHARGING) battery.state = BatteryState::charging;
    if (state == SDL_POWERSTATE_CHARGED) battery.state = BatteryState::full;
    return battery;
}

}  // namespace

Battery battery() {
    return platform() == Platform::android ? phoneBattery() : desktopBattery();
}

DeviceInfo& deviceInfo() {
    static DeviceInfo instance = [] {
        DeviceInfo info;
        info.model = firstLineOfFile("/sys/class/dmi/id/product_name");
        info.name = hostName();
        info.uniqueId = machineId();
        info.processor = processorName();
        info.memoryMb = SDL_GetSystemRAM();
        return info;
    }();
    return instance;
}

std::string clipboardText() {
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void clipboardText(const std::string& text) {
    SDL_SetClipboardText(text.c_str());
}

}  // namespace engine
