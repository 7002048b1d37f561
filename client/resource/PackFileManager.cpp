#include "client/resource/PackFileManager.h"

#include "client/core/MsgUtil.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/LoadManager.h"
#include "client/resource/loader/LoadNeighbours.h"
#include "engine/app/Platform.h"

namespace client {

PackFileManager& PackFileManager::getInstance() {
    static PackFileManager& instance = *new PackFileManager;
    return instance;
}

void PackFileManager::initPackConfig() {
    if (LoadNeighbours::getPackFileName) return;
    LoadNeighbours::getPackFileName = {this, &PackFileManager::getPackFileName};
    if (engine::isWindows())
        LoadManager::getInstance().LoadJson(
            UrlManager::GetRealResourcesRootPath("/configs/" + UrlManager::PACK_FILE_NAME, true).rsUrl,
            {this, &PackFileManager::onFileLoaded}, {.errorFun = {this, &PackFileManager::onLoadError}});
}

void PackFileManager::onFileLoaded(LoadRequest& lr, const engine::Value& /*param*/) {
    LoadManager& loader = LoadManager::getInstance();
    const auto holder = std::dynamic_pointer_cast<JsonLoadParam>(loader.getResource(lr, "packfile"));
    for (const auto& [resource, archive] : holder->jsonObj().members()) packDic[resource] = archive.toText();
    loader.returnResource(holder, "packfile");
    MsgUtil::callFunc("FILE_PACK_INIT");
}

void PackFileManager::onLoadError(LoadRequest& lr) {
    LoadManager::getInstance().removeErrorMapUrl(lr.url());  // or each new try would raise the event again
    MsgUtil::callFunc("FILE_PACK_INIT");
}

std::string PackFileManager::getPackFileName(const std::string& resName) const {
    const auto found = packDic.find(resName);
    return found == packDic.end() ? std::string() : found->second;
}

}  // namespace client
