#include "client/sdk/PhpDefineData.h"

#include "client/config/ConfigManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/resource/loader/PreLoadManager.h"
#include "client/ui/controls/UiItems.h"
#include "engine/app/Platform.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"

#include <fmt/ranges.h>

#include <string_view>

namespace client {
namespace {

/// True for a file name that doesn't lead out of its folder. The names come from the centre server, and
/// become parts of local paths and of addresses.
bool isSafeFileName(std::string_view name) {
    return !name.empty() && name.front() != '/' && name.find("..") == name.npos &&
           name.find_first_of("\\:") == name.npos;
}

void setFileNameIfSafe(const engine::Json& value, std::string& name) {
    if (std::string fileName = value.toText(); isSafeFileName(fileName)) name = std::move(fileName);
}

}  // namespace

std::vector<std::string> PhpDefineData::defaultLoadingPictures() {
    std::vector<std::string> names;
    for (int i = 1; i <= 9; ++i) names.push_back(fmt::format("loading{}.jpg", i));
    return names;
}

void PhpDefineData::initDefaultData() {
    const PhpDefineData defaults;
    _color = defaults._color;
    sdk_login_bg = defaults.sdk_login_bg;
    login_bg = defaults.login_bg;
    game_name_bg = defaults.game_name_bg;
    loading_screens = defaults.loading_screens;
    recharge_style = defaults.recharge_style;
    recharge_items.clear();
    no_func_open_tips = defaults.no_func_open_tips;
    hue = defaults.hue;
    saturation = defaults.saturation;
    bright = defaults.bright;
    tishenServerAesPw.clear();
    if (!engine::isWindows()) return;
    for (const std::string& name : loading_screens) {
        LoadManager::getInstance().addNeverDisposeRes(name);
        PreLoadManager::getInstance().preLoadImage("/images/loading/" + name);
    }
}

void PhpDefineData::decodeFromServer(const std::string& text) {
    engine::Json settings;
    if (engine::runGuarded("the operator's settings", [&] { settings = engine::Json::read(text); }))
        apply(settings);
}

void PhpDefineData::apply(const engine::Json& settings) {
    if (!settings.isObject()) return engine::log::error("the operator's settings are no object");
    bPhpDataInit = true;
    bTishenServer = !settings.members().empty();
    const auto readIfPresent = [&](const char* key, const auto& read) {
        if (settings.has(key)) engine::runGuarded(key, [&] { read(settings[key]); });
    };
    const auto readNumber = [&](const char* key, std::int32_t& number) {
        readIfPresent(key, [&](const engine::Json& value) { number = value.toInt32(number); });
    };
    const auto readPercent = [&](const char* key, float& fraction) {
        readIfPresent(key, [&](const engine::Json& value) {
            if (!value.isNull()) fraction = static_cast<float>(value.toInt32()) / 100;
        });
    };

    readIfPresent("color", [&](const engine::Json& value) { setColorStr(value.toText()); });
    readIfPresent("sdk_login_bg", [&](const engine::Json& value) { setFileNameIfSafe(value, sdk_login_bg); });
    readIfPresent("login_bg", [&](const engine::Json& value) { setFileNameIfSafe(value, login_bg); });
    readIfPresent("loading_screens", [&](const engine::Json& value) {
        std::vector<std::string> names;
        for (const engine::Json& entry : value.list())
            if (std::string name = entry.toText(); isSafeFileName(name)) names.push_back(std::move(name));
        if (!names.empty()) loading_screens = std::move(names);
    });
    readNumber("config_replace", config_replace);
    readNumber("recharge_style", recharge_style);
    readNumber("no_func_open_tips", no_func_open_tips);
    readNumber("hue", hue);
    readPercent("saturation", saturation);
    readPercent("bright", bright);
    readIfPresent("recharge_items", [&](const engine::Json& value) {
        if (!value.isList()) throw engine::FormatError("no list");
        std::vector<std::int32_t> items;
        for (const engine::Json& entry : value.list())
            if (const std::int32_t item = entry.toInt32(); item != 0) items.push_back(item);
        recharge_items = std::move(items);
    });
    readIfPresent("tokenstr", [&](const engine::Json& value) {
        const std::string token = value.toText();
        tishenServerAesPw = token == "0" ? "" : token;
    });
    ConfigManager::getInstance().reloadIosReplaceFile();
}

void PhpDefineData::setColorStr(const std::string& text) {
    _color = uiItems::colorHx16toRGB(text);
}

std::string PhpDefineData::getRechargeItemsStr() const {
    return fmt::format("{}", fmt::join(recharge_items, "_"));
}

}  // namespace client
