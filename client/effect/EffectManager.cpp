#include "client/effect/EffectManager.h"

#include "client/actor/AnimalPlayer.h"
#include "client/config/views/EffectConfigData.h"
#include "client/core/FrameTimerManager.h"
#include "client/data/AnData.h"
#include "client/data/FightConst.h"
#include "client/effect/LuaEffect.h"
#include "client/effect/SkillEffect.h"
#include "client/fight/FightPlayManager.h"
#include "client/lua/LuaManager.h"
#include "client/scene/Scene3DManager.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/math/Rotation.h"
#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <utility>

namespace client {
namespace {

using engine::Vector3;
using Thing = EffectManager::Thing;

/// The actor's data for fights. Null if this thing can't fight.
std::shared_ptr<AnData> fightDataOf(const Thing& thing) {
    const auto actor = std::dynamic_pointer_cast<AnimalPlayer>(thing);
    return actor ? actor->anData() : nullptr;
}

void sortByPriority(std::deque<EffectCollectData>& list) {
    for (std::size_t i = 0; i < list.size(); ++i)
        for (std::size_t j = i + 1; j < list.size(); ++j)
            if (list[j].sortType < list[i].sortType) std::swap(list[i], list[j]);
}

/// The position where an effect begins. `type` is the column "type" of the effect's row in "tb_effect".
Vector3 getShowEffectPos(std::int32_t type, const Vector3& pos, const Thing& self, const Thing& target) {
    const auto positionBySide = [&pos](const std::shared_ptr<AnData>& fighter,
                                       const Vector3& attackerPosition, const Vector3& defenderPosition) {
        if (!fighter) return pos;
        return fighter->formationType == FightConst::FIGHTPLAY_ATTACKER   ? attackerPosition
               : fighter->formationType == FightConst::FIGHTPLAY_DEFENDER ? defenderPosition
                                                                          : pos;
    };
    switch (type) {
        case 2:
            if (const auto data = target ? target->data() : nullptr) return {data->px, data->py, data->pz};
            return pos;
        case 3: return target ? (self->currentPoint() + target->currentPoint()) / 2.0f : pos;
        case 4:
            return positionBySide(fightDataOf(self), FightConst::FIGHTPLAY_ATTACKER_CENTER,
                                  FightConst::FIGHTPLAY_DEFENDER_CENTER);
        case 5:
            return positionBySide(fightDataOf(self), FightConst::FIGHTPLAY_DEFENDER_CENTER,
                                  FightConst::FIGHTPLAY_ATTACKER_CENTER);
        case 7: {
            const auto fighter = fightDataOf(target);
            if (fighter && fighter->formationPos > 3)
                return positionBySide(fighter, FightConst::FIGHTPLAY_ATTACKER_BACK_CENTER,
                                      FightConst::FIGHTPLAY_DEFENDER_BACK_CENTER);
            return positionBySide(fighter, FightConst::FIGHTPLAY_ATTACKER_FRONT_CENTER,
                                  FightConst::FIGHTPLAY_DEFENDER_FRONT_CENTER);
        }
        default: return self->currentPoint();
    }
}

Vector3 getEffectEndPos(std::int32_t moveType, const Vector3& pos, const Thing& self, const Thing& target) {
    constexpr std::int32_t moveTypeToTarget = 1, moveTypeToCaster = 2;
    if (moveType == moveTypeToCaster) return self->currentPoint();
    return moveType == moveTypeToTarget && target ? target->currentPoint() : pos;
}

std::shared_ptr<VecData> makeVecData(const Vector3& vector) {
    return engine::make<VecData>(vector.x, vector.y, vector.z, 1.0f);
}

Vector3 elementOrZero(const std::vector<Vector3>& list, std::size_t index) {
    return index < list.size() ? list[index] : Vector3(0);
}

}  // namespace

EffectManager& EffectManager::getInstance() {
    static EffectManager& instance = *new EffectManager;
    return instance;
}

void EffectManager::playActionEffect(const Thing& self, const std::string& eid, const Vector3& pos,
                                     const Thing& target, std::int32_t skillStep, std::int32_t disposeType,
                                     const LoadCallback& loadedCB) {
    if (!self || !self->data() || eid.empty()) return;
    const ThingData& caster = *self->data();
    const bool isShown = caster.scene_id == Scene3DManager::instance().curShowSceneId();
    const std::int32_t sortType = !isShown ? 3 : caster.fightPlayRecordId >= 1 ? 1 : 2;
    collectList.push_back({eid, pos, sortType, skillStep, disposeType, self, target, loadedCB});
}

void EffectManager::playCollectedEffect() {
    sortByPriority(collectList);
    // Effects that scripts request during this loop wait for the next step.
    for (std::size_t count = collectList.size(); count > 0 && !collectList.empty(); --count) {
        const EffectCollectData request = std::move(collectList.front());
        collectList.pop_front();
        engine::runGuarded(request.eid, [&] { play(request); });
    }
}

void EffectManager::play(const EffectCollectData& request) {
    const auto row = EffectConfigData::getEffectConfig(request.eid);
    if (!row) return;
    const auto caster = fightDataOf(request.self);
    if (!caster) return engine::log::warn("effect {}: its caster can't fight", request.eid);
    // The two sides of a fight face each other. So the position offsets from "tb_effect" are mirrored for the
    // defenders, and for both sides if the effect is attached to the model.
    const bool isAttachedToModel = row->hang() == EffectConfigData::attachedToModel;
    const bool isUnattached = !isAttachedToModel && row->hang() != EffectConfigData::attachedToRoot;
    const float sideSign =
        caster->formationType == FightConst::FIGHTPLAY_ATTACKER && !isAttachedToModel ? 1 : -1;
    const Vector3 mirror(sideSign, 1, sideSign);

    DelayEffect effect{.eid = request.eid,
                       .skillStep = request.skillStep,
                       .disposeType = request.disposeType,
                       .player = request.self,
                       .target = request.target,
                       .loadedCB = request.callback,
                       .startTime = engine::Clock::getInstance().realSeconds()};
    Vector3 startPosition(0);
    if (isUnattached) {
        startPosition =
            getShowEffectPos(row->type(), request.pos, request.self, request.target) + row->offsetVec();
        effect.moveTarget = getEffectEndPos(row->moveType(), startPosition, request.self, request.target);
        effect.moveTarget.y += static_cast<float>(row->endOffsetUp());
    }
    const bool isDelayed = row->delayTime() > 0;
    const std::int32_t copyCount = isDelayed ? std::max(1, row->num()) : 1;
    for (std::int32_t k = 0; k < copyCount; ++k) {
        effect.pos = startPosition + elementOrZero(row->posOffset(), k) * mirror;
        effect.rotOffset = elementOrZero(row->rotOffset(), k);
        if (!isDelayed) return _showActionEffect(effect);
        const auto randomOffset = [range = row->range()] {
            return static_cast<float>(engine::random::integer(-range, range));
        };
        effect.pos.x += randomOffset();
        effect.pos.z += randomOffset();
        const float interval = k == 0 ? 0 : static_cast<float>(row->getIntervalByStep(k));
        effect.time = (row->delayTime() + interval) / BaseEffect::framesPerSecond;
        addDelayEffect(effect);
    }
}

void EffectManager::_showActionEffect(const DelayEffect& effect) {
    const auto row = EffectConfigData::getEffectConfig(effect.eid);
    if (!row) return;
    const auto skillEffect = createSkillEffect(*row, effect.eid);
    skillEffect->updateSpeed();
    skillEffect->setDisposeType(effect.disposeType);
    skillEffect->skillStep = effect.skillStep;

    // An effect with a target point is turned towards it, and stretched to reach it.
    float stretch = 1;
    engine::Rotation rotation;
    if (const Vector3 offsetToTarget = effect.moveTarget - effect.pos; offsetToTarget != Vector3(0)) {
        if (row->base_len() >= 1) stretch = glm::length(offsetToTarget) / static_cast<float>(row->base_len());
        rotation = engine::Rotation::lookingAlong(offsetToTarget);
    } else if (const auto& model = effect.player->avatar()) {
        rotation = model->transform().localRotation();
    }
    if (effect.rotOffset != Vector3(0)) rotation = engine::Rotation::fromEuler(effect.rotOffset);
    skillEffect->play(effect.player, effect.target, effect.moveTarget * 0.01f,
                      makeVecData(effect.pos * 0.01f),
                      engine::make<VecData>(rotation.x, rotation.y, rotation.z, rotation.w),
                      makeVecData({1, 1, stretch}), effect.loadedCB);
    addShowingEffect(skillEffect);
}

std::shared_ptr<BaseEffect> EffectManager::createSkillEffect(const EffectConfigData& row,
                                                             const std::string& eId) {
    if (row.inLua() != 1) return engine::make<SkillEffect>(eId);
    const auto effect = engine::make<LuaEffect>(eId);
    const auto luaEffectManager = LuaManager::getInstance().getTable("Lua_EffectMananger");
    effect->setLuaTable(luaEffectManager.function("createEffect").call<engine::script::Table>(eId));
    return effect;
}

void EffectManager::addShowingEffect(const std::shared_ptr<BaseEffect>& effect) {
    effect->updateGamePause(pauseTimer.isPause());
    if (showingList.empty()) {
        pauseTimeAtLastStep = pauseTimer.pauseTimeUntilNow();
        FrameTimerManager::getInstance().add("onCheckEffectDispose", 0.001f,
                                             {this, &EffectManager::onCheckEffectDispose});
    }
    showingList.push_back(effect);
}

void EffectManager::onCheckEffectDispose(float deltaTime) {
    // No timer fires while the game is paused, so the first deltaTime after a pause includes the whole pause.
    const double totalPauseTime = pauseTimer.pauseTimeUntilNow();
    const double pauseTimeSinceLastStep = totalPauseTime - std::exchange(pauseTimeAtLastStep, totalPauseTime);
    const float unpausedTime = std::max(0.0f, deltaTime - static_cast<float>(pauseTimeSinceLastStep));
    // Loops over a copy, because effects call skills and scripts, which may change showingList.
    for (const auto& effect : std::vector(showingList)) {
        if (effect->isDisposed()) continue;
        if (effect->canDispose() ||
            !engine::runGuarded(effect->eId, [&] { effect->onEnterFrame(unpausedTime); }))
            effect->disposeObject();
    }
    removeDisposedEffects();
}

void EffectManager::removeDisposedEffects() {
    std::erase_if(showingList, [](const auto& effect) { return effect->isDisposed(); });
    if (showingList.empty())
        FrameTimerManager::getInstance().removeCallback({this, &EffectManager::onCheckEffectDispose});
}

void EffectManager::addDelayEffect(DelayEffect effect) {
    effect.pauseTimer.updateGamePause(pauseTimer.isPause());
    delayList.push_back(std::move(effect));
    FrameTimerManager::getInstance().add("onDelayEffect", 0.1f, {this, &EffectManager::onDelayEffect});
}

void EffectManager::onDelayEffect(float /*deltaTime*/) {
    if (pauseTimer.isPause()) return;
    const double now = engine::Clock::getInstance().realSeconds();
    const float speed = FightPlayManager::instance().curShowFightPlaySpeed();
    for (std::size_t i = 0; i < delayList.size();) {
        const DelayEffect& waitingEffect = delayList[i];
        if (now - waitingEffect.startTime - waitingEffect.pauseTimer.endedPauseTime() <
            waitingEffect.time / speed) {
            ++i;
            continue;
        }
        const DelayEffect effect = std::move(delayList[i]);
        delayList.erase(delayList.begin() + static_cast<std::ptrdiff_t>(i));
        engine::runGuarded(effect.eid, [&] { _showActionEffect(effect); });
    }
    if (delayList.empty())
        FrameTimerManager::getInstance().removeCallback({this, &EffectManager::onDelayEffect});
}

template <class Condition>
void EffectManager::disposeEffectsIf(const Condition& shouldDispose) {
    // Loops over a copy, because disposing an effect hides its model, and components of the model may then
    // change showingList.
    for (const auto& effect : std::vector(showingList))
        if (!effect->isDisposed() && shouldDispose(*effect)) effect->disposeObject();
    removeDisposedEffects();
}

void EffectManager::checkDisposeEffectByPlayer(const ThingPlayer& actor) {
    disposeEffectsIf([&actor](const BaseEffect& effect) { return effect.checkDisposeEffect(actor); });
}

void EffectManager::disposeEffectByDisposeType(std::int32_t disposeType) {
    // Requests that still wait are cancelled, too, because nobody would dispose their effects later.
    if (disposeType != DISPOSE_TYPE_AUTO) {
        const auto hasDisposeType = [disposeType](const auto& request) {
            return request.disposeType == disposeType;
        };
        std::erase_if(collectList, hasDisposeType);
        std::erase_if(delayList, hasDisposeType);
    }
    disposeEffectsIf([disposeType](const BaseEffect& effect) { return effect.disposeType() == disposeType; });
}

void EffectManager::disposeAllEffect() {
    collectList.clear();
    delayList.clear();
    FrameTimerManager::getInstance().removeCallback({this, &EffectManager::onDelayEffect});
    disposeEffectsIf([](const BaseEffect&) { return true; });
}

bool EffectManager::hasEffect(const std::string& eid) const {
    const auto hasSameId = [&eid](const std::string& id) { return id == eid; };
    return std::ranges::any_of(collectList, hasSameId, &EffectCollectData::eid) ||
           std::ranges::any_of(delayList, hasSameId, &DelayEffect::eid) ||
           std::ranges::any_of(showingList, [&](const auto& effect) { return effect->eId == eid; });
}

void EffectManager::updateAllEffectSpeed() {
    for (const auto& effect : showingList) effect->updateSpeed();
}

void EffectManager::updateGamePause(bool isPause) {
    pauseTimer.updateGamePause(isPause);
    for (const auto& effect : showingList) effect->updateGamePause(isPause);
    for (DelayEffect& effect : delayList) effect.pauseTimer.updateGamePause(isPause);
}

}  // namespace client
