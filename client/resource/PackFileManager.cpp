#include "client/resource/PackFileManager.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/app/Platform.h"

#include <utility>

namespace client {

PackFileManager& PackFileManager::getInstance() {
    static PackFileManager& instance = *new PackFileManager;
    return instance;
}

void PackFileManager::initPackConfig() {
    if (std::exchange(isInitialized, true)) return;
    if (engine::isWindows())
        LoadManager::getInstance().LoadJson(
            UrlManager::GetRealResourcesRootPath("/configs/" + UrlManager::PACK_FILE_NAME, true).rsUrl,
            {this, &PackFileManager::onFileLoaded}, {.errorFun = {this, &PackFileManager::onLoadError}});
}

void PackFileManager::onFileLoaded(LoadRequest& request, const engine::Value& /*param*/) {
    if (const HeldFile<JsonLoadParam> table(request, "packfile"); table)
        for (const auto& [resource, archive] : table->jsonObj().members())
            packDic[resource] = archive.toText();
    MsgUtil::callFunc(EventNames::FILE_PACK_INIT);
}

void PackFileManager::onLoadError(LoadRequest& request) {
    // LoadManager must not retry, because each failure would raise the event again.
    LoadManager::getInstance().removeErrorMapUrl(request.url());
    MsgUtil::callFunc(EventNames::FILE_PACK_INIT);
}

std::string PackFileManager::getPackFileName(const std::string& resName) const {
    const auto found = packDic.find(resName);
    return found == packDic.end() ? std::string() : found->second;
}

}  // namespace client
