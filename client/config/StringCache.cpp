#include "client/config/StringCache.h"

#include "client/config/LanUtil.h"
#include "client/resource/UrlManager.h"
#include "engine/core/Error.h"

namespace client {
namespace {

template <class Map, class Key, class Compose>
const std::string& remember(Map& map, const Key& key, const Compose& compose) {
    if (const auto known = map.find(key); known != map.end()) return known->second;
    return map.emplace(key, compose()).first->second;
}

}  // namespace

StringCache& StringCache::getInstance() {
    static StringCache& instance = *new StringCache;
    return instance;
}

std::string StringCache::linkStr(std::int32_t linkType, const std::vector<std::string>& arr) {
    if (linkType == LINK_STR_Profile) return LanUtil::StringProfile(arr);
    if (linkType == LINK_STR_Format) return LanUtil::formateStr(arr);
    if (arr.empty()) throw engine::ArgumentError("a text needs at least one part");
    if (linkType == LINK_AUDIO_URL) return UrlManager::GetAudioPath(arr[0]);
    if (linkType == LINK_IMG_URL) return UrlManager::GetImagesPath(arr[0]);
    return arr[0];
}

const std::string& StringCache::getCacheString(std::int32_t type, std::int32_t subType, std::int32_t linkType,
                                               const std::vector<std::string>& arr) {
    return remember(intTodic, type * 1000 + subType, [&] { return linkStr(linkType, arr); });
}

const std::string& StringCache::getCacheString(const std::string& key, std::int32_t linkType,
                                               const std::vector<std::string>& arr) {
    return remember(strTodic, key, [&] { return linkStr(linkType, arr); });
}

const std::string& StringCache::getCacheString(const std::string& key, const std::string& sub_key,
                                               std::int32_t linkType, const std::vector<std::string>& arr) {
    return remember(dStrTodic[key], sub_key, [&] { return linkStr(linkType, arr); });
}

const std::string& StringCache::getNumStr(std::int32_t num) {
    return remember(numStrDic, num, [&] { return std::to_string(num); });
}

void StringCache::resetString(const std::string& key, const std::string& sub_key, const std::string& target) {
    if (checkInDstr(key, sub_key)) dStrTodic[key][sub_key] = target;
}

bool StringCache::checkInDstr(const std::string& key, const std::string& sub_key) const {
    const auto known = dStrTodic.find(key);
    return known != dStrTodic.end() && known->second.contains(sub_key);
}

}  // namespace client
