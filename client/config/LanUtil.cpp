#include "client/config/LanUtil.h"

#include "client/config/FilterText.h"
#include "client/core/OutLog.h"
#include "client/core/ProgramVersion.h"
#include "client/lua/LuaManager.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/core/CallStack.h"
#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/device/Device.h"

#include <algorithm>

namespace client {
namespace {

/// For this number, getValue() returns the version of the client, and not a text from the table.
constexpr std::int32_t versionTextId = 578;

std::string placeholder(std::string_view name) {
    return "{" + std::string(name) + "}";
}

}  // namespace

std::string LanUtil::getValue(std::int32_t key) {
    if (key == versionTextId) return std::to_string(ProgramVersion::SHOW_VERSION_NUM);
    if (!lanConfig) lanConfig = ConfigManager::getInstance().getConfig<LangConfigData>("lang");
    if (!lanConfig) return {};
    const auto found = lanConfig->lanDic.find(key);
    return found == lanConfig->lanDic.end() ? std::to_string(key) : found->second;
}

std::string LanUtil::getValue(const std::string& key) {
    return getValue(engine::readNumber<std::int32_t>(key));
}

std::string LanUtil::formateStr(const std::vector<std::string>& texts) {
    if (texts.empty()) return {};
    std::string text = texts[0];
    for (std::size_t i = 1; i < texts.size(); ++i)
        text = replaceStr(text, placeholder(std::to_string(i)), texts[i]);
    return text;
}

std::string LanUtil::formateStr(const std::string& str,
                                const engine::OrderedMap<std::string, std::string>& values) {
    std::string text = str;
    for (const auto& [name, value] : values) text = replaceStr(text, placeholder(name), value);
    return text;
}

std::string LanUtil::formateStr(const std::string& str,
                                const engine::OrderedMap<std::string, engine::Value>& values) {
    std::string text = str;
    for (const auto& [name, value] : values)
        if (!value.isNull()) text = replaceStr(text, placeholder(name), value.text());
    return text;
}

std::string LanUtil::formateStr(const std::string& str, const engine::ValueList& values) {
    std::string text = str;
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (values[i].isNull()) {
            engine::log::error("formateStr: value {} for \"{}\" is missing", i, str);
            return {};
        }
        text = replaceStr(text, placeholder(std::to_string(i)), values[i].text());
    }
    return text;
}

std::string LanUtil::StringProfile(const std::vector<std::string>& parts) {
    std::string joined;
    for (const std::string& part : parts) joined += part;
    return joined;
}

std::string LanUtil::replaceStr(const std::string& content, const std::string& sourceStr,
                                const std::string& targetStr) {
    return engine::text::replaceAll(content, sourceStr, targetStr);
}

std::int32_t LanUtil::getStrLen(const std::string& str) {
    std::int32_t width = 0;
    for (const char16_t unit : engine::text::toUtf16Units(str)) width += unit > 254 ? 2 : 1;
    return width;
}

bool LanUtil::isNumber(const std::string& str) {
    return std::ranges::all_of(engine::text::toUtf16Units(str), engine::text::isNumber);
}

engine::OrderedMap<std::string, std::string> LanUtil::decodeSdkString(const std::string& str) {
    engine::OrderedMap<std::string, std::string> values;
    for (const std::string_view assignment : engine::text::split(str, "&")) {
        // Split at the first "=" only, because a value in Base64 may end with "=".
        const auto equalsIndex = assignment.find('=');
        if (equalsIndex != assignment.npos)
            values.set(assignment.substr(0, equalsIndex), std::string(assignment.substr(equalsIndex + 1)));
    }
    return values;
}

std::string LanUtil::toHexString(std::string_view bytes) {
    return engine::toUpperHex(bytes);
}

void LanUtil::copyToClipboard(const std::string& str) {
    engine::clipboardText(str);
}

std::optional<std::string> LanUtil::getFilterStr(const std::string& str, std::int32_t type) {
    return FilterText::GetInstance().GetFilterStr(str, type);
}

bool LanUtil::isIncludeInvalidWord(const std::string& str) {
    return FilterText::GetInstance().IsInvalid(str, false, 0);
}

bool LanUtil::isIncludeInvalidName(const std::string& str) {
    return isIncludeInvalidWord(str) || FilterText::GetInstance().IsInvalid(str, false, 1);
}

void LanUtil::printStackTrace() {
    OutLog::Log({OutLog::stackTrace()});
}

void LanUtil::returnLoadResByUrl(const std::string& url, const std::string& ownerTag, bool removeNow) {
    HeldFile<LoadParam>(url, ownerTag).giveBack(removeNow);
}

void LanUtil::luaGcCollect() {
    LuaManager::getInstance().luaGC();
}

}  // namespace client
