#include "client/resource/loader/PreLoadManager.h"

#include "client/config/views/SceneConfigData.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/HeldFile.h"

#include <algorithm>

namespace client {
namespace {

std::string preLoadKeyOf(std::int32_t resType, const std::string& url) {
    return std::to_string(resType) + ":" + url;
}

/// Takes a preloaded file from LoadManager and gives it back at once. From then on, the file stays in the
/// cache for the `keepTime` of its request.
void startKeepTime(const LoadRequest& request, const std::string& ownerTag) {
    const HeldFile<LoadParam> unused(request, ownerTag);
}

}  // namespace

PreLoadManager& PreLoadManager::getInstance() {
    static PreLoadManager& instance = *new PreLoadManager;
    return instance;
}

void PreLoadManager::preLoadScene(std::int32_t sceneId) {
    const std::string path = SceneConfigData::getConfigDataBySceneId(sceneId)->res_ab();
    // LoadSceneAB() is used, because a scene can't use a bundle that was loaded with another LoadFileType.
    LoadManager::getInstance().LoadSceneAB(UrlManager::fixFileSuffix(path), {this, &PreLoadManager::onLoaded},
                                           {.priority = 1, .keepTime = 0.0f});
}

void PreLoadManager::preLoadImage(const std::string& path) {
    LoadManager::getInstance().LoadImg(path, {this, &PreLoadManager::onLoaded}, {.keepTime = 180.0f});
}

void PreLoadManager::preLoadEffect(const std::string& path) {
    LoadManager::getInstance().LoadMotorAB(UrlManager::fixFileSuffix(path),
                                           {this, &PreLoadManager::onEffectLoaded}, {.keepTime = 0.0f});
}

void PreLoadManager::preLoadEffect(const std::string& path, const engine::VoidCallback& callback) {
    callBackDic[UrlManager::fixFileSuffix(path)] = callback;
    preLoadEffect(path);
}

void PreLoadManager::preLoadData(std::int32_t resType, const std::string& url, float keepTime,
                                 const std::string& eventStr) {
    const std::string key = preLoadKeyOf(resType, url);
    if (const auto entry = keepTimeDic.find(key); entry != keepTimeDic.end())
        entry->second.keepTime = keepTime;
    if (!eventStr.empty()) {
        auto& events = eventDic[key];
        if (std::ranges::count(events, eventStr) == 0) events.push_back(eventStr);
    }
    // The callback gets the key as a parameter. It can't make the key from the request, because that may be
    // an earlier request for the same path with another file type.
    LoadManager::getInstance().Load(resType, url, {this, &PreLoadManager::onPreDataLoaded},
                                    {.customParam = key});
}

void PreLoadManager::onLoaded(LoadRequest& request, const engine::Value& /*paramObj*/) {
    startKeepTime(request, "Pre");
}

void PreLoadManager::onEffectLoaded(LoadRequest& request, const engine::Value& /*paramObj*/) {
    startKeepTime(request, "Pre");
    if (const auto callbackNode = callBackDic.extract(request.url())) callbackNode.mapped()();
}

void PreLoadManager::onPreDataLoaded(LoadRequest& request, const engine::Value& key) {
    startKeepTime(request, "PreLoadData");
    auto eventsNode = eventDic.extract(key.text());
    if (eventsNode.empty()) return;
    std::ranges::reverse(eventsNode.mapped());
    for (const std::string& event : eventsNode.mapped()) MsgUtil::callFunc(event, request.url());
}

void PreLoadManager::setUrlKeepTime(const std::string& url, std::int32_t resType, std::int32_t minSectionLv,
                                    std::int32_t MaxSectionLv) {
    PreLoadDataStruct& entry = keepTimeDic[preLoadKeyOf(resType, url)];
    entry.minSectionLv = minSectionLv;
    entry.MaxSectionLv = MaxSectionLv;
}

float PreLoadManager::getUrlKeepTime(const std::string& url, std::int32_t resType) const {
    if (keepTimeDic.empty()) return -1;  // saves time, because every load calls this function
    const auto entry = keepTimeDic.find(preLoadKeyOf(resType, url));
    const std::int32_t level = PlayerData::getInstance().data().lvl;
    if (entry == keepTimeDic.end() || level < entry->second.minSectionLv ||
        level > entry->second.MaxSectionLv)
        return -1;
    return entry->second.keepTime;
}

}  // namespace client
