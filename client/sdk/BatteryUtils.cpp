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

void BatteryUtils::State::store() const {
    engine::StoredSettings& settings = engine::StoredSettings::getInstance();
    settings.setFloat("BatteryLevel", battery.level);
    settings.setInt("BatteryStatus", static_cast<std::int32_t>(battery.state));
    settings.setInt("NetworkType", static_cast<std::int32_t>(network));
    settings.setString("DateTimeNow", time);
}

void BatteryUtils::look() {
    const engine::Date now = engine::Date::local(engine::Clock::getInstance().now());
    const State state{.battery = engine::battery(),
                      .network = engine::network::reachability(),
                      .time = fmt::format("{:02}:{:02}", now.hour(), now.minute())};
    if (state.network != published.network) MsgUtil::callFunc(EventsDefine::NETWORK_CHANGE);
    if (state != published) {
        published = state;
        state.store();
        MsgUtil::callFunc(EventNames::UpDate_BatteryStatus);
    }

    const double time = engine::Clock::getInstance().gameSeconds();
    const float touch = engine::Input::getInstance().pointer().x;
    if (std::exchange(lastTouchPosition, touch) != touch) {
        lastTouchTime = time;
        onScreenTouched();
    }
    if (!isAutoDark || !dark || time - lastTouchTime <= dark->delay) return;
    const auto system = getSystemBrightness();
    const auto own = getApplicationBrightness();
    if (system && own && std::max(*system, *own) > dark->brightness)
        setApplicationBrightness(dark->brightness);
}

void BatteryUtils::onScreenTouched() {
    if (!dark && LuaManager::getInstance().isBind()) readConfig();
    const auto system = getSystemBrightness();
    if (system && *system > 0 && *system != getApplicationBrightness()) setApplicationBrightness(*system);
}

void BatteryUtils::readConfig() {
    const auto read = [](const char* row) {
        return LuaConfigUtil::getConfigInt({"tb_settings_const", row, "value"});
    };
    if (!engine::guarded("tb_settings_const", [&] {
            dark = {.delay = read("auto_dark_delay"),
                    .brightness = static_cast<float>(read("dark_brightness")) / 100};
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
    const auto layout = windowAttributes(java::activity()->callReturningObject("getWindow"));
    const auto brightness =
        static_cast<float>(layout->get("screenBrightness").asDouble().value_or(brightnessNotSet));
    return brightness == brightnessNotSet ? getSystemBrightness() : brightness;
}

void BatteryUtils::setApplicationBrightness(float brightness) {
    if (!isAndroid()) return;
    java::runOnActivityThread([brightness] {
        const auto window = java::activity()->callReturningObject("getWindow");
        const auto layout = windowAttributes(window);
        layout->set("screenBrightness", brightness);
        window->call("setAttributes", {layout});
    });
}

}  // namespace client
