#include "client/actor/PlayerEffect.h"

#include "client/config/views/PlayerHangerConfig.h"
#include "client/data/AnConst.h"
#include "client/effect/EffectUitl.h"
#include "client/resource/UrlManager.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

using engine::Vector3;

PlayerEffectData::PlayerEffectData(std::string id)
    : _srcId(std::move(id)), phi(PlayerHangerConfig::getHangerItem(_srcId)) {}

void PlayerEffectData::setModelSize(const Vector3& boxSize, const Vector3& scale) {
    _modelBoxSize = boxSize;
    _modelScale = scale;
}

Vector3 PlayerEffectData::sca() const {
    return phi->sca() * (_modelBoxSize.y / AnConst::BASE_SIZE.y * _modelScale.x);
}

PlayerEffect::PlayerEffect(std::shared_ptr<PlayerEffectData> data, Transform owner, Transform avatar)
    : OtherBase(std::move(owner), std::move(avatar)), _data(std::move(data)) {
    setAddEffects(_data->exEffectList());
}

std::string PlayerEffect::getFilePath() const {
    return UrlManager::ModelPath(_data->fileName(), _data->typeString());
}

void PlayerEffect::loadModelComplete() {
    OtherBase::loadModelComplete();
    if (!_go) return;
    _go->getOrAdd<NeverChangeShader>();
    updateState();
}

void PlayerEffect::updateState() {
    if (!_go) return;
    const Transform& parent = _data->isAttachedToModel() ? _avatar : _owner;
    if (parent) _go->parent(&parent->object(), engine::Keep::localTransform);
    const float heightFractions[]{0, 0.5f, 1};
    const std::int32_t positionType = _data->posType();
    const float heightFraction = positionType == 1 || positionType == 2 ? heightFractions[positionType] : 0;
    const float scale = _data->modelScale().y;
    engine::Transform& transform = _go->transform();
    transform.localPosition({0, scale == 0 ? 0 : _data->modelBoxSize().y / scale * heightFraction, 0});
    transform.localRotation(_data->rot());
    transform.localScale(_data->sca());
}

}  // namespace client
