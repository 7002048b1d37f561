#include "client/actor/ThingPlayer.h"
#include "client/config/views/BuffConfigData.h"
#include "client/config/views/FightTextConfigData.h"
#include "client/data/AnConst.h"
#include "client/data/FightConst.h"
#include "client/data/ThingData.h"
#include "client/effect/EffectManager.h"
#include "client/effect/TextShowEffect.h"
#include "client/effect/TextTweenDelay.h"
#include "client/fight/FightPlayManager.h"
#include "client/scene/GameWorld.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/tween/Tween.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

namespace client {

// The name, the health bar and the texts above a thing, and throwing a thing into the air.

using engine::Vector3;

/// Gets headContainer and headRoot from the thing's Lua table. The scripts create both when needed.
bool ThingPlayer::findHeadRoot() {
    if (!headContainer) headContainer = _playerLuaTable.get<Object>("headContainer");
    if (headRoot) return true;
    headRoot = _playerLuaTable.get<Object>("headRoot");
    return static_cast<bool>(headRoot);
}

void ThingPlayer::faceToCam() {
    if (!_data || !_playerLuaTable || !(_data->isShowName() || _data->isShowHpBar())) return;
    const bool isHeadRootNew = !headRoot;
    if (!findHeadRoot()) return;
    if (isHeadRootNew) headRoot->shown(!FightPlayManager::instance().isCartoon());
    if (!isInView() || !_root || !GameWorld::main_camera) return;
    Vector3 headPosition = _root->transform().position();
    headPosition.y += _data->nameHight() * _data->scale().y;
    headRoot->transform().position(headPosition);
    headRoot->transform().rotation(GameWorld::main_camera->transform().rotation());
}

void ThingPlayer::showHideHeadContainer(bool isShown) const {
    if (headContainer) headContainer->shown(isShown);
}

void ThingPlayer::delayHideHeadRoot(bool isShown) {
    _delayHideHeadRootTime = isShown ? engine::Clock::getInstance().realSeconds() + 1 : -1;
    showHideHeadContainer(isShown);
}

// Texts that appear above a thing during a fight.

float ThingPlayer::addFightText(double num, std::int32_t buffId, const std::string& altas,
                                const std::string& spriteName, std::int32_t type, std::int32_t attSource) {
    if (!_data) return 0;
    return TextTweenDelay::getInstance().addTextTween({.roleId = _data->roleId,
                                                       .parent = _parent,
                                                       .type = type,
                                                       .attSource = attSource,
                                                       .buffId = buffId,
                                                       .num = num,
                                                       .aniSpeed = _data->aniSpeed,
                                                       .showPos = _currentShowPoint,
                                                       .altas = altas,
                                                       .spriteName = spriteName});
}

void ThingPlayer::addSkillText(const std::string& altas, const std::string& spriteName,
                               const std::string& name) {
    if (_data)
        TextShowEffect::instance().addShowText(_data->roleId, getSkillTextShowPoint(), _parent, altas,
                                               spriteName, name);
}

/// Returns a point above the buff icons that the scripts show over the thing.
Vector3 ThingPlayer::getSkillTextShowPoint() {
    using engine::script::Table;
    const auto messageComponent = _playerLuaTable.get<Table>("fightMessageComponent");
    const auto buffComponent = messageComponent.get<Table>("fightShowBuffComponent");
    float height = buffComponent.call<float>("getHeight") * 0.01f;
    if (findHeadRoot()) height += headRoot->transform().localPosition().y;
    return {_currentShowPoint.x - 0.35f, height + 0.4f, _currentShowPoint.z};
}

void ThingPlayer::addBuffText(std::int32_t buffId) {
    const auto buff = BuffConfigData::getBuffConfig(buffId);
    if (buff->isShow()) addSkillText(buff->flyAtlas(), buff->flyIcon(), buff->name());
}

namespace {

/// Returns the id for FightFetterConfigData. This is `value` itself, or the item's "hero_pieces" if `value`
/// is the id of an item. Such ids begin with 303.
std::int32_t fetterConfigIdOf(std::int64_t value) {
    const std::string id = std::to_string(value);
    if (id.size() >= 3 && id.starts_with("303")) {
        const ConfigPath path{"tb_item", id, "hero_pieces"};
        const std::string& piece = LuaConfigUtil::getConfigString(path);
        std::int32_t number = 0;
        const auto [end, error] = std::from_chars(piece.data(), piece.data() + piece.size(), number);
        if (error == std::errc() && end == piece.data() + piece.size()) return number;
        engine::log::info("no item {}", value);
    }
    return static_cast<std::int32_t>(value);
}

}  // namespace

void ThingPlayer::addActionText(std::int32_t actionType, std::int64_t value) {
    const auto showText = [this](const FightTextConfigVo& text) {
        if (text.isShow()) addSkillText(text.flyAtlas(), text.flyIcon(), text.name());
    };
    switch (actionType) {
        case FightConst::FIGHT_ACTION_TYPE_1016:
            return showText(*FightFetterConfigData::getFetterypeConfig(fetterConfigIdOf(value)));
        case FightConst::FIGHT_ACTION_TYPE_1023:
        case FightConst::FIGHT_ACTION_TYPE_1024:
        case FightConst::FIGHT_ACTION_TYPE_1028:
            return showText(*FightEquSkillConfigData::getEquSkillConfig(static_cast<std::int32_t>(value)));
        default: break;
    }
    const bool hasRowForNonZeroValue =
        actionType == FightConst::FIGHT_ACTION_TYPE_1018 || actionType == FightConst::FIGHT_ACTION_TYPE_1014;
    const auto row = FightActionTypeConfigData::getActionTypeConfig(
        hasRowForNonZeroValue && value != 0 ? actionType * 100 + 1 : actionType);
    if (row->isShowEffect()) {
        const auto self = std::static_pointer_cast<ThingPlayer>(shared_from_this());
        EffectManager::getInstance().playActionEffect(self, row->effect(), Vector3(0), self);
    }
    showText(*row);
}

// Throwing a thing into the air.

void ThingPlayer::doDiaup(float upTime, float downTime, std::int32_t type1, std::int32_t type2, float height,
                          bool doAction) {
    if (!_avatar || !std::isfinite(upTime + downTime + height)) return;
    const float baseHeight = _data ? _data->position().y : 0;
    knockUp = {.baseHeight = baseHeight,
               .height = height,
               .downTime = downTime,
               .type1 = type1,
               .type2 = type2,
               .doAction = doAction};
    _knockUpState = rising;
    doDiaupAction(AnConst::HIT_FUKONG);
    if (!_avatar) return;  // a callback of the action has removed the model
    // If the model is in the air already, the way up is shorter and takes less time.
    const float remainingHeight = baseHeight + height - _avatar->transform().localPosition().y;
    const float remainingFraction = tw && height != 0 ? std::clamp(remainingHeight / height, 0.0f, 1.0f) : 1;
    if (tw) tw->stop();
    tw = engine::Tween::moveY(*_avatar, baseHeight + height, upTime * remainingFraction);
    tw->ease = static_cast<engine::Ease>(type1);
    tw->onEnd = {this, &ThingPlayer::fall};
}

void ThingPlayer::fall() {
    _knockUpState = falling;
    doDiaupAction(AnConst::HIT_LUODI);
    if (!_avatar) return;
    tw = engine::Tween::moveY(*_avatar, knockUp.baseHeight, knockUp.downTime);
    tw->ease = static_cast<engine::Ease>(knockUp.type2);
    tw->onEnd = {this, &ThingPlayer::land};
}

void ThingPlayer::land() {
    tw = nullptr;
    _knockUpState = standing;
    doDiaupAction(AnConst::HIT_QISHEN);
}

/// Has to be called before the model is removed, because without a model the flight would never end.
void ThingPlayer::stopKnockUp() {
    if (const auto tween = std::exchange(tw, nullptr)) tween->stop();
    _knockUpState = standing;
}

void ThingPlayer::doDiaupAction(std::int32_t action) {
    if (knockUp.doAction) forceUpdate(action, true, 1);
}

}  // namespace client
