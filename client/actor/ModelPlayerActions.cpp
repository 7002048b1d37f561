#include "client/actor/AnimalPlayer.h"
#include "client/actor/AnimatorControl.h"
#include "client/actor/ModelPlayer.h"
#include "client/config/views/LuaConfigUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/data/AnConst.h"
#include "client/data/AnData.h"
#include "client/media/AudioDefine.h"
#include "client/media/AudioManager.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/models/UIEffect.h"
#include "engine/core/Number.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace client {

// Actions of a hero in a window: the animation with which he appears, the actions that scripts choose, and
// short tricks while he stands still.

namespace {

using engine::Vector3;
using engine::script::Table;

std::vector<std::string> toStrings(const Table& list) {
    std::vector<std::string> texts;
    for (std::size_t i = 1; i <= list.length(); ++i) texts.push_back(list.at<std::string>(i));
    return texts;
}

std::optional<Vector3> toVector3(const Table& list) {
    if (list.length() < 3) return std::nullopt;
    return Vector3(list.at<float>(1), list.at<float>(2), list.at<float>(3));
}

std::int32_t toIntegerDegrees(float angle) {
    return std::isfinite(angle) ? static_cast<std::int32_t>(std::fmod(angle, 360.0f)) : 0;
}

}  // namespace

void ModelPlayer::setPlayAppearanceAnimationArgs(const Table& table) {
    const std::optional<bool> isPlay = table.getExact<bool>("isPlay");
    if (!isPlay) throw engine::ArgumentError("an appearance needs isPlay");
    const auto readText = [&](const char* key) { return table.getExact<std::string>(key).value_or(""); };
    const auto readList = [&](const char* key) { return table.getExact<Table>(key).value_or(Table()); };

    Appearance newAppearance;
    newAppearance.isPlay = *isPlay;
    newAppearance.soundStr = readText("soundStr");
    newAppearance.effectStr = readText("effectStr");
    newAppearance.wEffectStr = readText("wEffectStr");
    newAppearance.wEffectHangPaths = toStrings(readList("wEffectHangPaths"));
    newAppearance.effectRotation = toVector3(readList("enterEffectRotInSummon")).value_or(Vector3(0));
    const Table scale = readList("appeaeffectScale");
    newAppearance.effectScale =
        scale.length() == 1 ? Vector3(scale.at<float>(1)) : toVector3(scale).value_or(Vector3(1));
    const Table effects = readList("wEffectCfg");
    for (const engine::Value& key : effects.keys()) {
        const std::string name = key.text();
        if (name == "alway_show")
            newAppearance.keepsWeaponEffects =
                engine::tryReadNumber<std::int32_t>(effects.get(key).text()) == 1;
        else if (const auto bones = effects.getExact<Table>(name))
            newAppearance.wEffectCfg[name] = toStrings(*bones);
    }
    appearance = std::move(newAppearance);
    AudioManager::stop(AudioDefine::APPEARANCE_PLAYER);
    disposeAppearEffects();
    removeEnterFrame();
}

void ModelPlayer::setAction(std::int32_t action) {
    _act = action;
    // When the model has been loaded, the actor begins with the record's defaultAction.
    if (_modelData) _modelData->defaultAction = appearance.isPlay ? AnConst::INTERACT1 : action;
    if (!isFinishLoad || !model()) return;  // updateModel() will call setAction() again
    if (std::exchange(appearance.isPlay, false)) {
        playerModel->forceUpdate(AnConst::INTERACT1, true, 1);
        addEnterFrame();
        playAppearanceEffects();
    } else {
        action == AnConst::STAND ? checkLoopingTrick() : addEnterFrame();
        playerModel->forceUpdate(action);
    }
    attachWeaponEffects();
}

// The effects and the sound when the hero appears.

std::shared_ptr<UIEffect> ModelPlayer::makeEffect(const Object& parent, const std::string& name) const {
    const auto effect =
        UICreate::createUIEffect(parent ? parent : _root, "/effects/scsEffects/" + name, name, 0, 0);
    effect->showLayer(engine::layer::skillEffect);
    effect->setLoop(false);
    effect->setAction(1);
    return effect;
}

void ModelPlayer::playAppearanceEffects() {
    disposeAppearEffects();
    AudioManager::play(appearance.soundStr);
    if (!appearance.effectStr.empty()) {
        appearEffect = makeEffect(_root, appearance.effectStr);
        const Vector3& rotation = appearance.effectRotation;
        if (rotation != Vector3(0))
            appearEffect->setRot(toIntegerDegrees(rotation.x), toIntegerDegrees(_angle.y + rotation.y),
                                 toIntegerDegrees(rotation.z));
        const Vector3& scale = appearance.effectScale;
        if (scale != Vector3(1)) appearEffect->setScale(scale.x, scale.y, scale.z);
    }
    if (appearance.wEffectStr.empty()) return;
    for (const std::string& bone : appearance.wEffectHangPaths)
        appearWeaponEffects.push_back(makeEffect(model()->find(bone), appearance.wEffectStr));
    if (appearance.wEffectHangPaths.empty())
        appearWeaponEffects.push_back(makeEffect(_root, appearance.wEffectStr));
}

/// Attaches the effects of wEffectCfg to the weapons, only once for each setPlayAppearanceAnimationArgs().
void ModelPlayer::attachWeaponEffects() {
    for (const auto& [name, bones] : std::exchange(appearance.wEffectCfg, {}))
        for (const std::string& bone : bones)
            appearWeaponEffects.push_back(makeEffect(model()->find(bone), name));
}

/// The effects on the weapons are removed only if isForce is true.
void ModelPlayer::disposeAppearEffects(bool isForce) {
    if (const auto effect = std::exchange(appearEffect, nullptr)) effect->dispose();
    if (!isForce) return;
    for (const auto& effect : std::exchange(appearWeaponEffects, {})) effect->dispose();
}

// Making the model stand still after an action.

void ModelPlayer::addEnterFrame() {
    FrameTimerManager::getInstance().add("UIEffect_OnEnterFrame", 0.01f, {this, &ModelPlayer::OnEnterFrame});
}

void ModelPlayer::removeEnterFrame() {
    FrameTimerManager::getInstance().removeCallback({this, &ModelPlayer::OnEnterFrame});
}

void ModelPlayer::OnEnterFrame(float /*dt*/) {
    if (!_root) return dispose();  // the window with this model has been destroyed
    const AnimatorControl* control = model() ? playerModel->animationControl() : nullptr;
    if (!control) return;
    // If the animation clip has an event at its end, that event has already made the actor stand still.
    if (control->curAction() != AnConst::STAND && !control->iaActionEnd()) return;
    disposeAppearEffects(!appearance.keepsWeaponEffects);
    removeEnterFrame();
    setAction(AnConst::STAND);
}

// Tricks: short animations that the hero plays from time to time while he stands still.

void ModelPlayer::checkLoopingTrick() {
    if (!showLoopingTrickAction || !playerModel || !_modelData) return;
    const ConfigPath intervalPath{"tb_hero_clothes", _modelData->objId, "littletrick_action_interval"};
    const std::int32_t milliseconds =
        LuaConfigUtil::hasConfig(intervalPath) ? LuaConfigUtil::getConfigInt(intervalPath) : 0;
    if (milliseconds <= 0) return;
    const std::int32_t intervalSeconds = milliseconds / 1000;
    FrameTimerManager::getInstance().add("modelPlayer_trickactionLoop", static_cast<float>(intervalSeconds),
                                         {this, &ModelPlayer::handleLoopingTrick}, {.repeat = 1});
}

void ModelPlayer::handleLoopingTrick(float /*deltatime*/) {
    if (!showLoopingTrickAction || !model() || !_modelData) return;
    const ConfigPath tricksPath{"tb_hero_clothes", _modelData->objId, "littletrick_action_list"};
    const std::int32_t trickCount =
        LuaConfigUtil::hasConfig(tricksPath) ? LuaConfigUtil::getConfigLen(tricksPath) : 0;
    for (std::int32_t attempt = 0; attempt < trickCount; ++attempt) {
        _curTrickActionIdx = _curTrickActionIdx < trickCount ? _curTrickActionIdx + 1 : 1;
        const std::string& name = LuaConfigUtil::getConfigString(tricksPath / _curTrickActionIdx);
        const auto trick = AnConst::INTERACT_DIC.find(name);
        if (trick == AnConst::INTERACT_DIC.end()) continue;  // the table names a trick that doesn't exist
        playerModel->actionEndCBFun = {this, &ModelPlayer::actionEndCallBack};
        playerModel->forceUpdate(trick->second, true, 1);
        return;
    }
}

void ModelPlayer::actionEndCallBack(std::int32_t curAction) {
    const auto isEndedAction = [curAction](const auto& trick) { return trick.second == curAction; };
    if (std::ranges::any_of(AnConst::INTERACT_DIC, isEndedAction)) checkLoopingTrick();
}

void ModelPlayer::removeHandlTrickActionFrametime() {
    FrameTimerManager::getInstance().removeCallback({this, &ModelPlayer::handleLoopingTrick});
}

}  // namespace client
