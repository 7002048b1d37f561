#include "client/camera/CamEffectItem.h"

#include "client/core/ContainerUtil.h"
#include "client/resource/UrlManager.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

void CamEffectItem::loadEffect(const std::string& bundlePath, const std::string& modelName) {
    dispose();
    pos = {};
    _path = UrlManager::fixFileSuffix(bundlePath);
    _modelName = modelName;
    LoadManager::getInstance().LoadMotorAB(_path, {this, &CamEffectItem::onLoaded},
                                           {.priority = 50, .keepTime = 60});
}

void CamEffectItem::onLoaded(LoadRequest& request, const engine::Value& /*param*/) {
    if (request.url() != _path || _go) return;
    res = HeldFile<M3dLoadParam>(request, "CamEffectItem");
    const auto camera = ContainerUtil::getConainer("Main Camera");
    if (!res || !camera) return;
    _go = res->getHolon(_modelName);
    if (!_go) return;
    _go->parent(camera, engine::Keep::localTransform);
    _go->transform().localPosition(pos);
    _go->transform().localRotation({});
    _go->transform().localScale(engine::Vector3(1));
}

void CamEffectItem::setPos(const engine::Vector3& pos) {
    this->pos = pos;
    if (_go) _go->transform().localPosition(pos);
}

void CamEffectItem::dispose() {
    engine::destroy(std::exchange(_go, nullptr));
    if (!_path.empty())
        LoadManager::getInstance().removeLoad(std::exchange(_path, {}), {this, &CamEffectItem::onLoaded});
    res.giveBack();
}

}  // namespace client
