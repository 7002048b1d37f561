#include "client/login/stage/StageBundle.h"

#include "client/resource/UrlManager.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

void StageBundle::load(const std::string& name, const DownCompleteDelegate& onLoaded,
                       const ErrorDelegate& onError, const ProcessDelegate& onProgress) {
    url = UrlManager::fixFileSuffix("/images/loading/res/" + name);
    // errMaxNum is 0, because LoadManager may otherwise refuse the file without calling back.
    LoadManager::getInstance().LoadMotorAB(
        url, onLoaded,
        {.errorFun = onError, .proFun = onProgress, .priority = 99, .keepTime = 60.0f, .errMaxNum = 0});
}

StageBundle::Object StageBundle::createModel(const std::string& modelName) {
    if (holder) modelObject = holder->getHolon(modelName);
    if (modelObject) {
        modelObject->transform().localPosition({0, 0, 0});
        modelObject->transform().localEuler({0, 0, 0});
        modelObject->transform().localScale({1, 1, 1});
    }
    return modelObject;
}

void StageBundle::release(const DownCompleteDelegate& onLoaded) {
    if (!url.empty()) LoadManager::getInstance().removeLoad(std::exchange(url, ""), onLoaded);
    engine::destroy(std::exchange(modelObject, nullptr));
    holder.giveBack();
}

void StageBundle::logLoadError(std::string_view callerName, LoadRequest& request) {
    const std::string reason = request.wwwObj() ? request.wwwObj()->error() : "";
    engine::log::error("{} error {}{}", callerName, request.isTimeOut ? ", is time out ," : "", reason);
}

}  // namespace client
