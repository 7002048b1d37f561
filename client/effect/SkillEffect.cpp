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

using enum EffectConfigData::Hang;

/// Where those lie that hang on nobody.
BaseEffect::Object containerOf(const ThingPlayer& caster) {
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
    return _self && _self->root() && (hang != onPlace || _self->avatar());
}

bool SkillEffect::checkDisposeEffect(const ThingPlayer& s) const {
    return _self && (hang == onModel || hang == onPlace) && s.data() && _self->data() &&
           s.data()->roleId == _self->data()->roleId;
}

void SkillEffect::play(const Thing& startPlayer, const Thing& targetPlayer, const engine::Vector3& moveTarget,
                       const Vec& pos, const Vec& rot, const Vec& scale, const LoadCallback& loadedCB) {
    if (_moveSpeed > 0) {
        // It sets out before its model is there, and again with it.
        if (_flyHoldTime < 0) {
            _flyHoldTime = static_cast<float>(config->getFlyHoldTimeByStep(skillStep + 1)) / framesPerSecond;
            _currentPoint = {pos->sx, pos->sy, pos->sz};
        }
        _targetPoint = moveTarget;
        _bMoveToTarget = true;
    }
    BaseEffect::play(startPlayer, targetPlayer, moveTarget, pos, rot, scale, loadedCB);
}

void SkillEffect::initEffectPos(const Thing& self, const Thing& targetPlayer, const Vec& pos, const Vec& rot,
                                const Vec& scale) {
    BaseEffect::initEffectPos(self, targetPlayer, pos, rot, scale);
    if (!self || !self->root()) return;
    const Object effect = avatar();
    effect->shown(false);      // or what it emits at once would stay where it was before
    if (isDisposed()) return;  // by something that lies on it

    const Object& model = self->avatar();
    bool followsBone = false;
    if (model && !hangPath.empty()) {
        followsBone = updateAvatarPosistion();
        const Object bone = hangType != 0 ? model->find(hangPath) : nullptr;
        if (bone) effect->parent(bone, engine::Keep::localPlacement);
    } else if (hang == onModel || hang == onPlace) {
        effect->parent(hang == onModel && model ? model : self->root(), engine::Keep::localPlacement);
    } else {
        effect->parent(containerOf(*self), engine::Keep::localPlacement);
    }
    if (!effect) return;  // its place has gone

    engine::Transform& transform = effect->transform();
    _currentPoint = {pos->sx, pos->sy, pos->sz};
    if (!followsBone) transform.localPosition(_currentPoint);
    const engine::Rotation turn =
        rot ? engine::Rotation{rot->sx, rot->sy, rot->sz, rot->sw} : engine::Rotation();
    if (hang != onModel)
        transform.rotation(turn);
    else
        transform.localRotation(config->rotOffset().empty() ? engine::Rotation() : turn);
    transform.localScale((scale ? engine::Vector3(scale->sx, scale->sy, scale->sz) : engine::Vector3(1)) *
                         volumeRatio);
    if (_moveSpeed > 0) endTime = -1;  // its life begins when it lands
    setAvatarActice();
}

/// Tells whether it hangs on a bone's place. It turns with the model, not with the bone.
bool SkillEffect::updateAvatarPosistion() {
    if (hangType != 0 || hangPath.empty() || !avatar() || !_self) return false;
    const Object& model = _self->avatar();
    const Object bone = model ? model->find(hangPath) : nullptr;
    if (!bone) return false;
    const engine::Vector3 place = model->transform().pointToLocal(bone->transform().position());
    if (avatar()->parent() != model) avatar()->parent(model, engine::Keep::localPlacement);
    avatar()->transform().localPosition(place);
    return true;
}

/// An animator shows and hides the parts by itself, and so does the level of detail.
void SkillEffect::setAvatarActice() {
    if (!avatar()->get<engine::Animator>() && !_particleLOD)
        for (engine::Transform& part : avatar()->collect<engine::Transform>(engine::Take::hiddenToo))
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
    const float step = _moveSpeed * playSpeed * deltaTime;
    if (step <= 0) return;
    const engine::Vector3 way = _targetPoint - _currentPoint;
    const float length = glm::length(way);
    if (step <= length) return animalMoveToPoint(_currentPoint + way * (step / length));
    animalMoveToPoint(_targetPoint);
    arriveTarget();
}

void SkillEffect::animalMoveToPoint(const engine::Vector3& t) {
    _currentPoint = t;
    if (avatar()) avatar()->transform().localPosition(t);
}

void SkillEffect::arriveTarget() {
    _bMoveToTarget = false;
    startLife();
    if (isMissing()) endLife();
    const auto caster = std::dynamic_pointer_cast<AnimalPlayer>(_self);
    const auto record = caster ? caster->anData() : nullptr;
    const auto skill = record ? record->attacking : nullptr;
    if (!skill) return;
    endLife();
    // A second time it only flies for the eye, because its model came late.
    if (!std::exchange(hasLanded, true)) skill->onActEffMoveEnd();
}

void SkillEffect::setPlaySpeed(float speed) {
    playSpeed = speed;
    BaseEffect::setPlaySpeed(speed);
}

}  // namespace client
