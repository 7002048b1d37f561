#include "client/effect/BaseEffect.h"

#include "client/actor/ThingPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/config/views/EffectConfigData.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnConst.h"
#include "client/data/ThingData.h"
#include "client/effect/EffectUitl.h"
#include "client/effect/ParticleLOD.h"
#include "client/fight/FightPlayManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/PreLoadManager.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/ParticleSystem.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

constexpr const char* ownerTag = "Effect";  // tells LoadManager who uses a file
constexpr std::int32_t posTypeAtTarget = 2;
constexpr float bundleKeepSeconds = 300;  // the same skill may be used again late in a long fight

float fightSpeed() {
    return FightPlayManager::instance().curShowFightPlaySpeed();
}

}  // namespace

bool PauseTimer::updateGamePause(bool isPause) {
    if (isPause == _isPause) return false;
    if (isPause)
        _startPauseTime = engine::realSeconds();
    else
        _allPauseTime += engine::realSeconds() - _startPauseTime;
    _isPause = isPause;
    return true;
}

double PauseTimer::pauseTimeUntilNow() const {
    return _allPauseTime + (_isPause ? engine::realSeconds() - _startPauseTime : 0);
}

BaseEffect::BaseEffect(std::string eId) : eId(std::move(eId)) {}

void BaseEffect::onConstructed() {
    config = EffectConfigData::getEffectConfig(eId);
    initFromConfig();
}

void BaseEffect::initFromConfig() {
    posType = config->type();
    epath = config->path();
    limitNum = config->limit_num();
    recovery = static_cast<float>(config->time());
    floderStr = config->floder();
    callFunStr = config->addVornEvent();
}

const std::string& BaseEffect::effectPath() {
    if (_effectPath.empty()) _effectPath = UrlManager::ModelPath(epath, "/" + floderStr);
    return _effectPath;
}

void BaseEffect::play(const Thing& startPlayer, const Thing& targetPlayer, const engine::Vector3& moveTarget,
                      const SharedVecData& pos, const SharedVecData& rot, const SharedVecData& scale,
                      const LoadCallback& loadedCB) {
    _self = startPlayer;
    _target = targetPlayer;
    if (!canPlayEffect()) return playWithoutModel();
    _loadedCB = loadedCB;
    _pos = pos;
    _rot = rot;
    _scale = scale;
    _moveTarget = moveTarget;
    if (!_avatar) return loadBody();

    _isModelMissing = false;
    for (engine::Transform& part : _avatar->collect<engine::Transform>(engine::SearchScope::liveAndHidden))
        part.object().layer(engine::layer::skillEffect);
    volumeRatio = 1;
    if (const auto targetData = _target ? _target->data() : nullptr;
        targetData && posType == posTypeAtTarget) {
        volumeRatio = ThingUtil::instance().getBodilySize(targetData->srcCid()).y / AnConst::BASE_SIZE.y;
        if (config->hang() != EffectConfigData::attachedToModel) volumeRatio *= targetData->scale().x;
    }
    initEffectPos(_self, _target, _pos, _rot, _scale);
}

void BaseEffect::loadBody() {
    clearRes();
    // LoadManager doesn't call back for an empty path, nor for one that has failed too often.
    LoadManager& loader = LoadManager::getInstance();
    if (effectPath().empty() || loader.comparedErrorMap(effectPath())) return playWithoutModel();
    effPath = effectPath();
    loader.LoadMotorAB(
        effPath, {this, &BaseEffect::loadBodyComplete},
        {.errorFun = {this, &BaseEffect::onLoadFailed}, .priority = 50, .keepTime = 0, .isReal = false});
}

void BaseEffect::loadBodyComplete(LoadRequest& request, const engine::Value& /*paramObj*/) {
    if (wasDisposed || effRes || request.url() != effPath) return;
    endTime = -1;
    LoadManager& loader = LoadManager::getInstance();
    const auto file = loader.getResource(request, ownerTag);
    effRes = std::dynamic_pointer_cast<M3dLoadParam>(file);
    if (!effRes) {
        loader.returnResource(file, ownerTag);
        return playWithoutModel();
    }
    // Another caller may have loaded the file before, with a shorter keepTime.
    effRes->keepTime(std::max(bundleKeepSeconds,
                              PreLoadManager::getInstance().getUrlKeepTime(effPath, LoadFileType::MOTOR3D)));
    // The callback may end the fight, which disposes this effect.
    engine::runGuarded(eId, std::exchange(_loadedCB, nullptr));
    if (wasDisposed) return;
    _avatar = effRes->getHolon(epath, limitNum);
    hasBorrowedModel = static_cast<bool>(_avatar);
    if (!callFunStr.empty() && _self && _self->data()) {
        engine::runGuarded(eId, [&] { MsgUtil::callFunc(callFunStr, _self->data()->roleId); });
        if (wasDisposed) return;
    }
    if (!_avatar) return playWithoutModel();
    engine::log::info("loadBodyComplete");
    checkLodSetting();
    checkParticleNum();
    if (!engine::runGuarded(eId, [&] { play(_self, _target, _moveTarget, _pos, _rot, _scale, nullptr); }))
        return disposeObject();
    updateSpeed();
    EffectUitl::updateAvatarPause(_avatar, pauseTimer.isPause(), fightSpeed());
}

void BaseEffect::onLoadFailed(LoadRequest& request) {
    if (!wasDisposed && request.url() == effPath) playWithoutModel();
}

/// An effect that can't be seen ends at once. But one that flies ends only at its target, because the skill
/// waits for it to land.
void BaseEffect::playWithoutModel() {
    _isModelMissing = true;
    if (_avatar) _avatar->shown(false);
    if (!isFlyingToTarget()) endLifetime();
}

void BaseEffect::clearRes() {
    LoadManager& loader = LoadManager::getInstance();
    const std::string path = std::exchange(effPath, "");
    if (const auto file = std::exchange(effRes, nullptr)) {
        const Object model = std::exchange(_avatar, nullptr);
        if (std::exchange(hasBorrowedModel, false))
            loader.returnResource(file, ownerTag, epath, model);
        else
            loader.returnResource(file, ownerTag);
    } else if (!path.empty() && !_isModelMissing) {
        // Not called after a failure. Otherwise LoadManager would forget that the file has failed, and would
        // try to load it again each time that the effect is played.
        loader.removeLoad(path, {this, &BaseEffect::loadBodyComplete});
    }
}

void BaseEffect::checkLodSetting() {
    _particleLOD = _avatar->get<ParticleLOD>();
    if (_particleLOD) _particleLOD->SetLevel(curLodLevel);
}

void BaseEffect::checkParticleNum() const {
    if (!needCheckSkillParticleNum) return;
    engine::log::info("{} ------ 技能特效含有粒子系统数 : {}", eId,
                      _avatar->collect<engine::ParticleSystem>().size());
}

void BaseEffect::initEffectPos(const Thing& /*self*/, const Thing& /*targetPlayer*/,
                               const SharedVecData& /*pos*/, const SharedVecData& /*rot*/,
                               const SharedVecData& /*scale*/) {
    startLifetime();
}

void BaseEffect::startLifetime() {
    startTime = engine::realSeconds();
    pauseTimeBeforeStart = pauseTimer.pauseTimeUntilNow();
    endTime = recovery / framesPerSecond;
}

void BaseEffect::onEnterFrame(float /*deltaTime*/) {
    if (hasBorrowedModel && !_avatar) playWithoutModel();  // the model was destroyed with its parent
    if (endTime <= 0 || bEndTime) return;
    const double pausedSeconds = std::max(0.0, pauseTimer.endedPauseTime() - pauseTimeBeforeStart);
    if (engine::realSeconds() - startTime - pausedSeconds < endTime / fightSpeed()) return;
    endTime = -1;
    endLifetime();
}

bool BaseEffect::canDispose() const {
    constexpr std::int32_t disposeTypeAuto = -1;
    return _disposeType == disposeTypeAuto && bEndTime;
}

void BaseEffect::updateSpeed() {
    setPlaySpeed(fightSpeed());
}

void BaseEffect::setPlaySpeed(float speed) {
    if (!_avatar) return;
    const float animationSpeed = pauseTimer.isPause() ? 0 : speed;
    using engine::SearchScope;
    for (engine::Animator& animator : _avatar->collect<engine::Animator>(SearchScope::liveAndHidden))
        animator.speed = animationSpeed;
    for (engine::ClipPlayer& player : _avatar->collect<engine::ClipPlayer>(SearchScope::liveAndHidden))
        for (auto& state : player.states) state.speed = animationSpeed;
    for (engine::ParticleSystem& particles :
         _avatar->collect<engine::ParticleSystem>(SearchScope::liveAndHidden))
        particles.speed = speed;
}

void BaseEffect::updateGamePause(bool isPause) {
    if (!pauseTimer.updateGamePause(isPause)) return;
    EffectUitl::updateAvatarPause(_avatar, isPause, fightSpeed());
    updateSpeed();  // also changes the speed of hidden parts, which updateAvatarPause() skips
}

void BaseEffect::disposeObject() {
    wasDisposed = true;
    _loadedCB = nullptr;
    _self = _target = nullptr;
    if (_avatar) _avatar->shown(false);
    _particleLOD = nullptr;
    clearRes();
}

}  // namespace client
