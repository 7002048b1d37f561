#include "client/core/CommonUtil.h"

#include "client/core/TextureInfo.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/loader/LoadManager.h"
#include "engine/app/Application.h"
#include "engine/app/Platform.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/java/Java.h"

namespace client {
namespace {

float readBatteryLevel() {
    // Android keeps the latest message about the battery, and registerReceiver() returns it at once.
    const auto filter =
        engine::java::create("android.content.IntentFilter", {"android.intent.action.BATTERY_CHANGED"});
    const auto batteryIntent =
        engine::java::activity()->callReturningObject("registerReceiver", {nullptr, filter});
    const int level = batteryIntent->call("getIntExtra", {"level", -1}).asInt32().value_or(-1);
    const int scale = batteryIntent->call("getIntExtra", {"scale", -1}).asInt32().value_or(-1);
    if (level == -1 || scale == -1) return 50;
    return static_cast<float>(level) / static_cast<float>(scale) * 100;
}

}  // namespace

void CommonUtil::clearMemory(bool async, bool delNoUse, const std::vector<std::int32_t>& checkTypes,
                             bool removeAll) {
    engine::log::info("Collect clearMemory aysnc:{}", engine::toText(async));
    LoadManager::getInstance().UnloadUnusedAssets(delNoUse, checkTypes, removeAll);
    LuaManager::getInstance().luaGC();
}

void CommonUtil::logError(const std::string& message) {
    engine::log::error("{}", message);
}

float CommonUtil::getBatteryLevel() {
    constexpr float fallbackLevel = 80;
    if (engine::platform() != engine::Platform::android) return fallbackLevel;
    try {
        return readBatteryLevel();
    } catch (const engine::JavaError&) {
        return fallbackLevel;
    }
}

bool CommonUtil::isApplePlatform() {
    return engine::isApple();
}

std::string CommonUtil::getMD5(const std::string& text) {
    return engine::toHex(engine::md5(text));
}

const std::string& CommonUtil::resPath() {
    return engine::Application::getInstance().dataPath();
}

void CommonUtil::showTextureInfo() {
    const engine::TextureReport report = engine::textureReport();
    std::string text;
    for (const auto& texture : report.textures)
        if (texture.isStreamed) text += describeTexture(texture) + '\n';
    // On a phone, the data folder is part of the application package, so the client can't write there.
    const std::string& folder =
        engine::isPhone() ? engine::Application::getInstance().persistentDataPath() : resPath();
    LuaUtil::saveFileToLocale(folder + "/textureInfo.txt", text + describeTextureTotals(report), false);
}

}  // namespace client
