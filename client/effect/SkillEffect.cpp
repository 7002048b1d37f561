#include "client/effect/SkillEffect.h"

#include "client/actor/AnimalPlayer.h"
#include "client/config/views/EffectConfigData.h"
#include "client/core/ContainerUtil.h"
#include "client/data/AnData.h"
#include "client/effect/ParticleLOD.h"
#include "client/fight/AttackVO.h"
#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>

#include <utility>

namespace client {
namespace {

using enum EffectConfigData::Attachment;

BaseEffect::Object parentOfUnattachedEffects(const ThingPlayer& caster) {
    return caster.parent() ? caster.parent() : ContainerUtil::getConainer("Thing");
}

}  // namespace

void SkillEffect::initFromConfig() {
    BaseEffect::initFromConfig();
    hang = config->hang();
    hangPath = config->hangPath();
    hangType = config->hangType();
    _moveSpeed = static_cast<float>(config->moveSpeed()) * 0.01f;
}

bool SkillEffect::canPlayEffect() const {
    return _self && _self->root() && (hang != attachedToRoot || _self->avatar());
}

bool SkillEffect::checkDisposeEffect(const ThingPlayer& actor) const {
    return _self && (hang == attachedToModel || hang == attachedToRoot) && actor.data() && _self->data() &&
           actor.data()->roleId == _self->data()->roleId;
}

void SkillEffect::play(const Thing& startPlayer, const Thing& targetPlayer, const engine::Vector3& moveTarget,
                       const SharedVecData& pos, const SharedVecData& rot, const SharedVecData& scale,
                       const LoadCallback& loadedCB) {
    if (_moveSpeed > 0) {
        // The effect starts to fly before its model is loaded. When the model is loaded, play() is called
        // again, and the flight starts again.
        if (_flyHoldTime < 0) {
            _flyHoldTime = static_cast<float>(config->getFlyHoldTimeByStep(skillStep + 1)) / framesPerSecond;
            _currentPoint = {pos->sx, pos->sy, pos->sz};
        }
        _targetPoint = moveTarget;
        _bMoveToTarget = true;
    }
    BaseEffect::play(startPlayer, targetPlayer, moveTarget, pos, rot, scale, loadedCB);
}

void SkillEffect::initEffectPos(const Thing& self, const Thing& targetPlayer, const SharedVecData& pos,
                                const SharedVecData& rot, const SharedVecData& scale) {
    BaseEffect::initEffectPos(self, targetPlayer, pos, rot, scale);
    if (!self || !self->root()) return;
    const Object effectModel = avatar();
    effectModel->shown(false);  // otherwise its first particles would appear at the old position
    if (isDisposed()) return;   // hiding the model may call a component that disposes this effect

    const Object& model = self->avatar();
    bool followsBone = false;
    if (model && !hangPath.empty()) {
        followsBone = updateAvatarPosistion();
        const Object bone = hangType != 0 ? model->find(hangPath) : nullptr;
        if (bone) effectModel->parent(bone, engine::Keep::localTransform);
    } else if (hang == attachedToModel || hang == attachedToRoot) {
        effectModel->parent(hang == attachedToModel && model ? model : self->root(),
                            engine::Keep::localTransform);
    } else {
        effectModel->parent(parentOfUnattachedEffects(*self), engine::Keep::localTransform);
    }
    if (!effectModel) return;  // changing the parent may have destroyed the model

    engine::Transform& transform = effectModel->transform();
    _currentPoint = {pos->sx, pos->sy, pos->sz};
    if (!followsBone) transform.localPosition(_currentPoint);
    const engine::Rotation effectRotation =
        rot ? engine::Rotation{rot->sx, rot->sy, rot->sz, rot->sw} : engine::Rotation();
    if (hang != attachedToModel)
        transform.rotation(effectRotation);
    else
        transform.localRotation(config->rotOffset().empty() ? engine::Rotation() : effectRotation);
    transform.localScale((scale ? engine::Vector3(scale->sx, scale->sy, scale->sz) : engine::Vector3(1)) *
                         volumeRatio);
    if (_moveSpeed > 0) endTime = -1;  // a flying effect's lifetime begins when it lands
    setAvatarActice();
}

/// Moves the effect to the bone whose position it follows. False if there is no such bone. The effect turns
/// with the model, not with the bone.
bool SkillEffect::updateAvatarPosistion() {
    if (hangType != 0 || hangPath.empty() || !avatar() || !_self) return false;
    const Object& model = _self->avatar();
    const Object bone = model ? model->find(hangPath) : nullptr;
    if (!bone) return false;
    const engine::Vector3 bonePosition = model->transform().pointToLocal(bone->transform().position());
    if (avatar()->parent() != model) avatar()->parent(model, engine::Keep::localTransform);
    avatar()->transform().localPosition(bonePosition);
    return true;
}

/// Shows the model. Also shows all its parts, unless an animator or the level of detail decides which parts
/// are visible.
void SkillEffect::setAvatarActice() {
    if (!avatar()->get<engine::Animator>() && !_particleLOD)
        for (engine::Transform& part :
             avatar()->collect<engine::Transform>(engine::SearchScope::liveAndHidden))
            if (&part.object() != avatar()) part.object().shown(true);
    avatar()->shown(true);
}

void SkillEffect::onEnterFrame(float deltaTime) {
    BaseEffect::onEnterFrame(deltaTime);
    updateAvatarPosistion();
    if (!_bMoveToTarget) return;
    if (_flyHoldTime > 0)
        _flyHoldTime -= deltaTime * playSpeed;
    else
        handleMove(deltaTime);
}

void SkillEffect::handleMove(float deltaTime) {
    const float moveDistance = _moveSpeed * playSpeed * deltaTime;
    if (moveDistance <= 0) return;
    const engine::Vector3 toTarget = _targetPoint - _currentPoint;
    const float remainingDistance = glm::length(toTarget);
    if (moveDistance <= remainingDistance)
        return animalMoveToPoint(_currentPoint + toTarget * (moveDistance / remainingDistance));
    animalMoveToPoint(_targetPoint);
    arriveTarget();
}

void SkillEffect::animalMoveToPoint(const engine::Vector3& point) {
    _currentPoint = point;
    if (avatar()) avatar()->transform().localPosition(point);
}

void SkillEffect::arriveTarget() {
    _bMoveToTarget = false;
    startLifetime();
    if (isModelMissing()) endLifetime();
    const auto caster = std::dynamic_pointer_cast<AnimalPlayer>(_self);
    const auto casterData = caster ? caster->anData() : nullptr;
    const auto skill = casterData ? casterData->attacking : nullptr;
    if (!skill) return;
    endLifetime();
    // If the model was loaded only after the effect had landed, the effect flies and lands again. The skill
    // is notified only the first time.
    if (!std::exchange(hasReachedTarget, true)) skill->onActEffMoveEnd();
}

void SkillEffect::setPlaySpeed(float speed) {
    playSpeed = speed;
    BaseEffect::setPlaySpeed(speed);
}

}  // namespace client
