#include "client/actor/AnimationListener.h"
#include "client/actor/AnimatorControl.h"
#include "client/actor/ThingPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/camera/CameraControl.h"
#include "client/core/DelayManager.h"
#include "client/core/GlobalVar.h"
#include "client/data/AnConst.h"
#include "client/data/AnData.h"
#include "client/data/AnKind.h"
#include "client/data/PlayerData.h"
#include "client/effect/EffectManager.h"
#include "client/resource/UrlManager.h"
#include "client/scene/GameWorld.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "engine/core/Log.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"

#include <algorithm>
#include <utility>

namespace client {

// Loading and removing the model of a thing, depending on whether the thing is on the screen.

using engine::Vector3;

std::string ThingPlayer::getBodyUrl() const {
    return _data ? UrlManager::fixFileSuffix("/model/" + _data->modelFolder() + _data->srcCid()) : "";
}

void ThingPlayer::loadBody() {
    const std::string url = getBodyUrl();
    if ((url == _bodyUrl && !mustReloadBody) || isDisposed()) return;
    cancelBodyLoad();
    mustReloadBody = false;
    _bodyUrl = url;
    loadState = requested;
    LoadManager::getInstance().LoadMotorAB(url, {this, &ThingPlayer::preLoadBodyComplete},
                                           {.priority = 50, .keepTime = 0, .isReal = false});
}

/// Cancels the request for a model. The model that is shown now stays.
void ThingPlayer::cancelBodyLoad() {
    DelayManager::getInstance().removeDelayCall(2, {this, &ThingPlayer::loadBodyComplete});
    if (!_bodyUrl.empty())
        LoadManager::getInstance().removeLoad(_bodyUrl, {this, &ThingPlayer::preLoadBodyComplete});
    _bodyUrl.clear();
    pendingBundle = {};
}

void ThingPlayer::preLoadBodyComplete(LoadRequest& request, const engine::Value& /*param*/) {
    if (isDisposed() || request.url() != _bodyUrl) return;
    pendingBundle = HeldFile<M3dLoadParam>(request, "Thing");
    // Models are created one after the other, because many in one frame would stop the game for a moment.
    if (_data && !_data->noDelay && _data->roleId != GlobalVar::roleId)
        DelayManager::getInstance().addDelayCall(2, {this, &ThingPlayer::loadBodyComplete});
    else
        loadBodyComplete();
}

void ThingPlayer::loadBodyComplete() {
    if (isDisposed() || !_data) return;
    // If scripts call this function while a model is shown, a new model from the same bundle replaces it.
    const bool isBundleNew = static_cast<bool>(pendingBundle);
    HeldFile<M3dLoadParam>& bundle = isBundleNew ? pendingBundle : _res;
    const Object model = bundle ? bundle->getHolon(_data->modelName()) : nullptr;
    // If the bundle doesn't contain the model, loadState stays `requested`. With `none`, checkLoadRes() would
    // load the bundle again in each tick.
    if (!model) return pendingBundle.giveBack();

    // The new model continues an endless action of the old one, unless the record has a new default action.
    const bool continuesAction =
        defaultActionWhenLoaded == _data->defaultAction && _playTime <= 0 && _curAction != AnConst::DEATH;
    const std::int32_t action = continuesAction ? _curAction : _data->defaultAction;
    removeAvatar();
    if (isDisposed()) return model->destroy();  // removeAvatar() calls scripts, which may dispose the thing
    if (isBundleNew) _res = std::exchange(pendingBundle, {});
    defaultActionWhenLoaded = _data->defaultAction;
    loadState = ready;
    attachAvatar(model);
    initBoxCollider();
    initBody();
    setShowHideShadow();
    if (_data->kind != AnKind::UIROOM) {
        animationListener = _avatar->getOrAdd<AnimationListener>();
        animationListener->player = std::static_pointer_cast<ThingPlayer>(shared_from_this());
    }
    _animationControl = std::make_unique<AnimatorControl>(_avatar, *this);
    _animationControl->setAniSpeed(_data->aniSpeed);
    const engine::VoidCallback loadedCallback =
        loadBodyCompleteCallBack;  // a copy: the call may replace the member
    loadedCallback();
    hideName();
    justShowName = false;
    _curAction = action;
    const std::uint32_t previousActionCount = startedActionCount;
    forceUpdate(action, true, _playTime > 0 ? -1 : _playTime);
    if (continuesAction) startedActionCount = previousActionCount;
    doLoadComplete();
    faceToCam();  // otherwise the name would lie at the thing's feet until the next tick
}

void ThingPlayer::attachAvatar(const Object& model) {
    _avatar = model;
    shownModelName = _data->modelName();
    _curShowAlpha = 1;
    _avatar->parent(_root, engine::Keep::localTransform);
    for (engine::Transform& part : _avatar->collect<engine::Transform>(engine::SearchScope::liveAndHidden))
        part.object().layer(_data->displayLayer);
    applyRecordToAvatar();
}

void ThingPlayer::applyRecordToAvatar() {
    // Parts on another layer than the model stay there, like those that cast the shadow of the player's role.
    const std::int32_t layer = _avatar->layer();
    if (layer != _data->displayLayer)
        for (engine::Transform& part :
             _avatar->collect<engine::Transform>(engine::SearchScope::liveAndHidden))
            if (part.object().layer() == layer) part.object().layer(_data->displayLayer);
    if (_data->kind != AnKind::UIROOM) _avatar->transform().localEuler(_data->rot());
    _avatar->transform().localPosition(_data->position());
    _avatar->transform().localScale(_data->scale());
    if (_data->kind != AnKind::SCENE_EFFECT) direction(_currDir);
}

void ThingPlayer::initBoxCollider() {
    if (boxCollider) boxCollider->enabled(false);
    if (isDisposed() || !_data || !_data->canBeClick()) return;
    boxCollider = _root->getOrAdd<engine::BoxCollider>();
    const float scale = _data->kind == AnKind::CONSTRUCTION ? 1 : _data->scale().x;
    const BodilyConfigStruct& body = ThingUtil::instance().getBodilyConfig(_data->srcCid());
    boxCollider->centre(body.center() * scale);
    boxCollider->size(body.size() * scale);
    boxCollider->enabled(!_data->isDead());
    _root->layer(engine::layer::actor);
}

bool ThingPlayer::needsBlobShadow() const {
    const auto& camera = GameWorld::main_camera;
    return _avatar && _avatar->shown() && camera && !camera->rendersShadows && _data && !_data->isDead() &&
           _data->kind != AnKind::SCENE_EFFECT;
}

void ThingPlayer::setShowHideShadow() {
    hasBlobShadow = needsBlobShadow();
    if (hasBlobShadow && !shadowSp && !isDisposed()) {
        shadowSp = UICreate::createUIAtlasImage(_root, "commonAtlas2", "ui_common_shadow", 0, 0, 2, 2);
        shadowSp->name("shadowSp");
        shadowSp->mainContent()->transform().localEuler({90, 0, 0});
        shadowSp->setScale(0.015f, 0.015f, 0.015f);
        shadowSp->setDepth(-2);
    }
    if (!shadowSp) return;
    shadowSp->setEnable(hasBlobShadow);
    if (hasBlobShadow) shadowSp->SetDimensions(80, 80);
}

void ThingPlayer::setShadowState(bool isShown) const {
    if (shadowSp) shadowSp->setEnable(isShown && hasBlobShadow);
}

void ThingPlayer::removeAvatar() {
    stopKnockUp();
    if (animationListener) animationListener->player.reset();
    animationListener = nullptr;
    clearGhost();
    if (const auto control = std::move(_animationControl)) control->dispose();
    if (!_avatar) return;
    callLuaFun("clearRes");
    engine::destroy(std::exchange(_avatar, nullptr));
}

void ThingPlayer::clearRes() {
    hideName();
    loadState = none;
    justShowName = false;
    cancelBodyLoad();
    showGhost(false);
    EffectManager::getInstance().checkDisposeEffectByPlayer(*this);
    removeAvatar();
    if (boxCollider) boxCollider->enabled(false);
    clearEffectList();
    // The models of a fight aren't kept in the cache: they are many, and rarely needed again.
    _res.giveBack(_data && _data->isFightData);
}

void ThingPlayer::checkLoadRes() {
    // In a hidden scene, models are neither loaded nor removed, so they are there when the player returns.
    if (!_data || isDisposed() || (hideReasons & inHiddenScene) != 0) return;
    const auto isNameShownWithoutModel = [this] {
        return _data->kind == AnKind::USER || _data->kind == AnKind::PLAYER ||
               _data->kind == AnKind::MONSTER || _data->kind == AnKind::STAR;
    };
    if (loadState == none) {
        if (!_data->mustShow && !isInView()) return;
        if (_data->mustShow || !checkIsShield()) return loadBody();
        // If the player's settings hide an actor's model, his name is still shown, and he can be clicked.
        if (!isNameShownWithoutModel() || justShowName) return;
        initBoxCollider();
        justShowName = true;
        doLoadComplete();
    } else if (_data->mustShow) {
        _viewState = true;
    } else if (!(isInView() || (_data->IsUI && std::dynamic_pointer_cast<AnData>(_data))) ||
               checkIsShield()) {
        clearRes();
    }
}

bool ThingPlayer::isInView() {
    // While the camera is switched off, the previous result is returned.
    const auto rig = CameraControl::Instance();
    if (!rig || !rig->camState()) return _viewState;
    if (!_parent || !_root || !GameWorld::main_camera) return false;
    const engine::Camera& camera = *GameWorld::main_camera;
    const engine::Rect& screen = GlobalVar::screenRect;
    const Vector3 feetPosition = _root->transform().position();
    const Vector3 feetOnScreen = camera.worldToScreen(feetPosition);
    const auto isOnScreen = [&](float lower, float upper, float halfWidth) {
        return feetOnScreen.x + halfWidth >= screen.x &&
               feetOnScreen.x - halfWidth < screen.x + screen.width && upper >= screen.y &&
               lower < screen.y + screen.height;
    };
    _viewState = feetOnScreen.z > 0 && isOnScreen(feetOnScreen.y, feetOnScreen.y, 0);
    if (_viewState || feetOnScreen.z <= 0 || !_data) return _viewState;
    // The feet are off the screen, but the body up to the name may still be visible.
    const Vector3 nameOffset(0, _data->nameHight() * _data->scale().y, 0);
    const float nameScreenY = camera.worldToScreen(feetPosition + nameOffset).y;
    const auto [lower, upper] = std::minmax(feetOnScreen.y, nameScreenY);
    _viewState = isOnScreen(lower, upper, (upper - lower) / 2);
    return _viewState;
}

bool ThingPlayer::checkIsShield() const {
    if (!_data || (_data->IsUI && std::dynamic_pointer_cast<AnData>(_data))) return false;
    const auto isSettingOn = [](const char* name) {
        return PlayerData::getInstance().getSettingValue(name) == 1;
    };
    if (_data->kind == AnKind::SCENE_EFFECT) return isSettingOn(SettingDefine::SHIELD_SCENE_EFFECT);
    const bool isPet = _data->kind == AnKind::PET || _data->kind == AnKind::JINGLING;
    if (isPet && isSettingOn(SettingDefine::SHIELD_OTHER_PET)) return true;
    return isSettingOn(SettingDefine::SHIELD_FRIEND) &&
           !ThingUtil::instance().isTargetSuit(_data->roleId, false);
}

void ThingPlayer::hideShield() {
    if (checkIsShield()) clearRes();
}

}  // namespace client
