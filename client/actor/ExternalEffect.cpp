#include "client/actor/ExternalEffect.h"

#include "client/core/ContainerUtil.h"
#include "client/data/ZhanQiHanger.h"
#include "client/resource/UrlManager.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

ExternalEffect::ExternalEffect(std::shared_ptr<ZhanQiHanger> wingData, Transform owner)
    : OtherBase(std::move(owner)), _wingData(std::move(wingData)) {}

std::string ExternalEffect::getModelName() const {
    return _wingData->getModelId();
}

std::string ExternalEffect::getFilePath() const {
    const std::string& folder = _wingData->getFloder();
    return UrlManager::ModelPath(_wingData->getModelFile(), folder.empty() ? "/mounts" : folder);
}

void ExternalEffect::loadModelComplete() {
    OtherBase::loadModelComplete();
    if (!_go) return;
    const std::string& bone = _wingData->getNormalHangPoint(1);
    const Transform attachmentPoint =
        bone == "base" ? _owner : ContainerUtil::findBoneTransform(*_owner, bone, "mount_point");
    if (!attachmentPoint) return dispose();
    _go->parent(&attachmentPoint->object(), engine::Keep::localTransform);
    _go->transform().localScale(_wingData->localscale());
    _go->transform().localPosition(_wingData->localposion());
    _go->transform().localRotation(_wingData->localrotion());
}

}  // namespace client
