#include "client/config/StringCache.h"

#include "client/config/LanUtil.h"
#include "client/resource/UrlManager.h"
#include "engine/core/Error.h"

namespace client {
namespace {

template <class Map, class Key, class Compose>
const std::string& findOrCompose(Map& map, const Key& key, const Compose& compose) {
    if (const auto cachedText = map.find(key); cachedText != map.end()) return cachedText->second;
    return map.emplace(key, compose()).first->second;
}

}  // namespace

StringCache& StringCache::getInstance() {
    static StringCache& instance = *new StringCache;
    return instance;
}

std::string StringCache::linkStr(std::int32_t linkType, const std::vector<std::string>& parts) {
    if (linkType == LINK_STR_Profile) return LanUtil::StringProfile(parts);
    if (linkType == LINK_STR_Format) return LanUtil::formateStr(parts);
    if (parts.empty()) throw engine::ArgumentError("a text needs at least one part");
    if (linkType == LINK_AUDIO_URL) return UrlManager::GetAudioPath(parts[0]);
    if (linkType == LINK_IMG_URL) return UrlManager::GetImagesPath(parts[0]);
    return parts[0];
}

const std::string& StringCache::getCacheString(std::int32_t type, std::int32_t subType, std::int32_t linkType,
                                               const std::vector<std::string>& parts) {
    return findOrCompose(intTodic, type * 1000 + subType, [&] { return linkStr(linkType, parts); });
}

const std::string& StringCache::getCacheString(const std::string& key, std::int32_t linkType,
                                               const std::vector<std::string>& parts) {
    return findOrCompose(strTodic, key, [&] { return linkStr(linkType, parts); });
}

const std::string& StringCache::getCacheString(const std::string& key, const std::string& sub_key,
                                               std::int32_t linkType, const std::vector<std::string>& parts) {
    return findOrCompose(dStrTodic[key], sub_key, [&] { return linkStr(linkType, parts); });
}

const std::string& StringCache::getNumStr(std::int32_t num) {
    return findOrCompose(numStrDic, num, [&] { return std::to_string(num); });
}

void StringCache::resetString(const std::string& key, const std::string& sub_key,
                              const std::string& newText) {
    if (checkInDstr(key, sub_key)) dStrTodic[key][sub_key] = newText;
}

bool StringCache::checkInDstr(const std::string& key, const std::string& sub_key) const {
    const auto cachedTexts = dStrTodic.find(key);
    return cachedTexts != dStrTodic.end() && cachedTexts->second.contains(sub_key);
}

}  // namespace client
