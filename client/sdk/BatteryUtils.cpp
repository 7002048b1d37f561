#include "client/sdk/BatteryUtils.h"

#include "client/config/views/LuaConfigUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/lua/LuaManager.h"
#include "engine/app/Clock.h"
#include "engine/app/Platform.h"
#include "engine/app/StoredSettings.h"
#include "engine/core/Date.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/java/Java.h"

namespace client {
namespace {

namespace java = engine::java;

constexpr float brightnessNotSet = -1;

std::shared_ptr<engine::JavaObject> windowAttributes(const std::shared_ptr<engine::JavaObject>& window) {
    return window->callReturningObject("getAttributes");
}

bool isAndroid() {
    return engine::platform() == engine::Platform::android;
}

}  // namespace

void BatteryUtils::DeviceState::saveToSettings() const {
    engine::StoredSettings& settings = engine::StoredSettings::getInstance();
    settings.setFloat("BatteryLevel", battery.level);
    settings.setInt("BatteryStatus", static_cast<std::int32_t>(battery.state));
    settings.setInt("NetworkType", static_cast<std::int32_t>(network));
    settings.setString("DateTimeNow", time);
}

void BatteryUtils::checkDevice() {
    const engine::Date now = engine::Date::local(engine::Clock::getInstance().now());
    const DeviceState state{.battery = engine::battery(),
                            .network = engine::network::reachability(),
                            .time = fmt::format("{:02}:{:02}", now.hour(), now.minute())};
    if (state.network != lastReportedState.network) MsgUtil::callFunc(EventsDefine::NETWORK_CHANGE);
    if (state != lastReportedState) {
        lastReportedState = state;
        state.saveToSettings();
        MsgUtil::callFunc(EventNames::UpDate_BatteryStatus);
    }

    const double time = engine::Clock::getInstance().gameSeconds();
    const float touchX = engine::Input::getInstance().pointer().x;
    if (std::exchange(lastTouchPosition, touchX) != touchX) {
        lastTouchTime = time;
        onScreenTouched();
    }
    if (!isAutoDark || !dimmingSettings || time - lastTouchTime <= dimmingSettings->delay) return;
    const auto systemBrightness = getSystemBrightness();
    const auto gameBrightness = getApplicationBrightness();
    if (systemBrightness && gameBrightness &&
        std::max(*systemBrightness, *gameBrightness) > dimmingSettings->brightness)
        setApplicationBrightness(dimmingSettings->brightness);
}

void BatteryUtils::onScreenTouched() {
    if (!dimmingSettings && LuaManager::getInstance().isBind()) readConfig();
    const auto systemBrightness = getSystemBrightness();
    if (systemBrightness && *systemBrightness > 0 && *systemBrightness != getApplicationBrightness())
        setApplicationBrightness(*systemBrightness);
}

void BatteryUtils::readConfig() {
    const auto readSetting = [](const char* row) {
        return LuaConfigUtil::getConfigInt({"tb_settings_const", row, "value"});
    };
    if (!engine::runGuarded("tb_settings_const", [&] {
            dimmingSettings = {.delay = readSetting("auto_dark_delay"),
                               .brightness = static_cast<float>(readSetting("dark_brightness")) / 100};
        }))
        return;  // the next touch calls this function again
    MsgUtil::addEventListener(EventNames::SCREEN_AUTO_DARK, {this, &BatteryUtils::updateAutoDarkState});
}

std::optional<float> BatteryUtils::getSystemBrightness() {
    if (!isAndroid()) return std::nullopt;
    const auto resolver = java::activity()->callReturningObject("getContentResolver");
    const auto settings = java::classNamed("android.provider.Settings$System");
    try {
        const auto brightness = settings->call("getInt", {resolver, "screen_brightness"}).asInt32();
        return static_cast<float>(brightness.value_or(0)) / 256;
    } catch (const engine::JavaError&) {
        // This phone doesn't have the setting. No log line, since it would appear again and again.
        return std::nullopt;
    }
}

std::optional<float> BatteryUtils::getApplicationBrightness() {
    if (!isAndroid()) return std::nullopt;
    const auto attributes = windowAttributes(java::activity()->callReturningObject("getWindow"));
    const auto brightness =
        static_cast<float>(attributes->get("screenBrightness").asDouble().value_or(brightnessNotSet));
    return brightness == brightnessNotSet ? getSystemBrightness() : brightness;
}

void BatteryUtils::setApplicationBrightness(float brightness) {
    if (!isAndroid()) return;
    java::runOnActivityThread([brightness] {
        const auto window = java::activity()->callReturningObject("getWindow");
        const auto attributes = windowAttributes(window);
        attributes->set("screenBrightness", brightness);
        window->call("setAttributes", {attributes});
    });
}

}  // namespace client
