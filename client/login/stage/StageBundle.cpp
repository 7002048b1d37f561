#include "client/login/stage/StageBundle.h"

#include "client/resource/UrlManager.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

void StageBundle::load(const std::string& name, const DownCompleteDelegate& done, const ErrorDelegate& failed,
                       const ProcessDelegate& progress) {
    url = UrlManager::fixFileSuffix("/images/loading/res/" + name);
    // errMaxNum is 0, because LoadManager may otherwise refuse the file without calling back.
    LoadManager::getInstance().LoadMotorAB(
        url, done,
        {.errorFun = failed, .proFun = progress, .priority = 99, .keepTime = 60.0f, .errMaxNum = 0});
}

StageBundle::Object StageBundle::createModel(const std::string& model) {
    if (holder) object = holder->getHolon(model);
    if (object) {
        object->transform().localPosition({0, 0, 0});
        object->transform().localEuler({0, 0, 0});
        object->transform().localScale({1, 1, 1});
    }
    return object;
}

void StageBundle::release(const DownCompleteDelegate& done) {
    if (!url.empty()) LoadManager::getInstance().removeLoad(std::exchange(url, ""), done);
    engine::destroy(std::exchange(object, nullptr));
    holder.giveBack();
}

void StageBundle::logLoadError(std::string_view where, LoadRequest& request) {
    const std::string reason = request.wwwObj() ? request.wwwObj()->error() : "";
    engine::log::error("{} error {}{}", where, request.isTimeOut ? ", is time out ," : "", reason);
}

}  // namespace client
