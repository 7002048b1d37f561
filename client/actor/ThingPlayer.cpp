#include "client/actor/ThingPlayer.h"

#include "client/actor/AnimatorControl.h"
#include "client/actor/PlayerEffect.h"
#include "client/actor/ThingUtil.h"
#include "client/core/ContainerUtil.h"
#include "client/core/Direction2D.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MathUtil.h"
#include "client/data/AnConst.h"
#include "client/data/AnData.h"
#include "client/data/AnKind.h"
#include "client/effect/AboutVFXGhostTrail.h"
#include "client/lua/LuaManager.h"
#include "client/resource/holders/ShaderMananger.h"
#include "client/scene/MapUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/MeshRenderer.h"

#include <fmt/format.h>
#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace client {

using engine::Vector3;

namespace {

/// Opacity of an actor that covers the target of a skill. Its attachments aren't drawn meanwhile.
constexpr float seeThroughAlpha = 0.2f;

/// Returns the same direction as an angle from -180 to 180.
float wrapAngle(float degrees) {
    if (degrees > 180) return degrees - 360 * std::ceil((degrees - 180) / 360);
    if (degrees < -180) return degrees + 360 * std::ceil((-180 - degrees) / 360);
    return degrees;
}

}  // namespace

ThingPlayer::ThingPlayer(Object parent)
    : _parent(parent ? std::move(parent) : ContainerUtil::getConainer("Thing")) {
    _root = UICreate::createHolon(_parent);
}

ThingPlayer::~ThingPlayer() = default;

void ThingPlayer::onConstructed() {
    engine::runGuarded("the table of a thing", [this] {
        const auto generator = LuaManager::getInstance().getTable("Lua_ThingTableGen");
        _playerLuaTable = generator.function("genPlayerTable").call<engine::script::Table>(getLuaTableStr());
        _playerLuaTable.call("setPlayer", std::static_pointer_cast<ThingPlayer>(shared_from_this()));
    });
    if (!disposeWasCalled) play();  // "setPlayer" may have disposed this object
}

void ThingPlayer::dispose() {
    if (std::exchange(disposeWasCalled, true)) return;
    loadBodyCompleteCallBack = nullptr;
    actionEndCBFun = nullptr;
    enterFunTable = {};
    enterFun = {};
    callLuaFun("dispose");
    stop();
    clearRes();
    _playerLuaTable = {};
    if (const auto shadow = std::exchange(shadowSp, nullptr)) shadow->dispose();
    engine::destroy(std::exchange(_root, nullptr));
}

void ThingPlayer::play() {
    if (disposeWasCalled) return;
    lastTickTime = engine::Clock::getInstance().gameSeconds();
    FrameTimerManager::getInstance().add("frameScript", 0.01f, {this, &ThingPlayer::tick});
}

void ThingPlayer::stop() {
    FrameTimerManager::getInstance().removeCallback({this, &ThingPlayer::tick});
}

/// Ignores the timer's argument, which is real time. Things follow game time, which stops during a pause.
void ThingPlayer::tick(float /*elapsedRealSeconds*/) {
    if (!_root)
        return ThingUtil::instance().removeThing(std::static_pointer_cast<ThingPlayer>(shared_from_this()));
    const double now = engine::Clock::getInstance().gameSeconds();
    frameScript(static_cast<float>(now - std::exchange(lastTickTime, now)));
}

void ThingPlayer::callLuaFun(std::string_view funName, const std::string& paramStr) const {
    const engine::script::Table table = _playerLuaTable;  // a copy: the script may dispose this object
    engine::runGuarded(fmt::format("{} of a thing", funName), [&] { table.call(funName, paramStr); });
}

void ThingPlayer::initData(const std::shared_ptr<ThingData>& record) {
    if (!record) return;
    const bool isRecordNew = record != _data;
    _data = record;
    if (_root) _root->name(std::to_string(record->roleId));
    setCurrentPoint({record->px, record->py, record->pz});
    direction(record->dir());
    const bool isNeededBundleLoaded = _avatar && loadState == ready && getBodyUrl() == _bodyUrl;
    if (isNeededBundleLoaded && record->modelName() != shownModelName) {
        loadBodyComplete();
    } else if (isNeededBundleLoaded) {  // the new record uses the model that is loaded already
        applyRecordToAvatar();
        updateEffectPos();
        initBoxCollider();
        if (_animationControl) _animationControl->setAniSpeed(record->aniSpeed);
    }
    if (justShowName) initBoxCollider();
    callLuaFun("initData");
    if (isRecordNew && canShowName()) doLoadComplete();  // the new record may have another name
}

// Position and direction.

void ThingPlayer::setPosPoint(float px, float py, float pz, bool /*toLand*/) {
    setCurrentPoint({px, py, pz});
}

void ThingPlayer::setCurrentPoint(const MapPoint& point) {
    if (_data) {
        _data->px = point.x;
        _data->py = point.y;
        _data->pz = point.z;
    }
    _currentPoint = point;
    _currentShowPoint = point * Direction2D::MAP_RATE;
    if (_root) _root->transform().localPosition(resetPointToZero ? Vector3(0) : _currentShowPoint);
}

float ThingPlayer::getGroundY() const {
    Vector3 scenePosition = _currentPoint * Direction2D::MAP_RATE;
    if (_parent) scenePosition += _parent->transform().localPosition();
    return MapUtil::GetGroundY(scenePosition, 0.1f, 10000, Direction2D::OFFSET_HEIGHT_2);
}

void ThingPlayer::resetRoot(const engine::Handle<engine::Transform>& parentTransform,
                            const MapPoint& offsetPos, const engine::Rotation& offsetRot,
                            const MapPoint& offsetSca, bool isRoot) {
    if (!_root) return;
    engine::Transform& transform = _root->transform();
    if (isRoot) {
        _root->parent(_parent);
        transform.localScale(Vector3(1));
        transform.localRotation(Direction2D::ZERO);
        if (_data) setCurrentPoint({_data->px, _data->py, _data->pz});
        direction(_currDir);
        return;
    }
    _root->parent(parentTransform ? Object(&parentTransform->object()) : nullptr);
    transform.localPosition(offsetPos);
    transform.localRotation(offsetRot);
    if (offsetSca != Vector3(0)) transform.localScale(offsetSca);
    direction(0);
}

void ThingPlayer::direction(float degrees) {
    if (!std::isfinite(degrees)) return;
    if (_avatar) {
        const bool isInWindow = _data && _data->IsUI;
        if (_data && (_data->kind == AnKind::UIROOM || (isInWindow && !_data->isFightData))) return;
        const bool facesCamera = isInWindow && std::dynamic_pointer_cast<AnData>(_data);
        _avatar->transform().euler({0, facesCamera ? degrees + 180 : 90 - degrees, 0});
        faceToCam();
    }
    _currDir = wrapAngle(degrees);
    if (_data) _data->dir(_currDir);
}

void ThingPlayer::faceTarget(const MapPoint& point, bool isGradual, bool force) {
    if (_data && !_data->canChangeDir()) return;
    if (!force && glm::distance(_currentPoint, point) < 5) return;
    const std::int32_t dir = MathUtil::getDirectionByXY(_currentPoint.x, _currentPoint.z, point.x, point.z);
    _doFacing = isGradual;
    if (!isGradual) return direction(static_cast<float>(dir));
    _targetDir = dir;
    const float difference = static_cast<float>(dir) - _currDir;
    const float shortestTurn = wrapAngle(difference);
    if (difference != 0) _turnDir = shortestTurn > 0 && shortestTurn < 180 ? 2 : -2;
}

void ThingPlayer::turnTowardsTarget() {
    constexpr std::int32_t degreesPerTick = 12;
    const auto target = static_cast<float>(_targetDir);
    if (std::abs(wrapAngle(_currDir - target)) <= degreesPerTick) {
        _doFacing = false;
        direction(target);
    } else {
        direction(_currDir + static_cast<float>(_turnDir * degreesPerTick));
    }
}

// The regular update, and the visibility and transparency.

void ThingPlayer::frameScript(float deltaTime) {
    if (isDisposed()) return;
    faceToCam();
    if (_data) checkLoadRes();
    if (needsBlobShadow() != hasBlobShadow) setShowHideShadow();
    if (_doFacing) turnTowardsTarget();
    if (_delayHideHeadRootTime >= 0 && engine::Clock::getInstance().realSeconds() >= _delayHideHeadRootTime)
        delayHideHeadRoot(false);
    updateTransparency(deltaTime);
    checkGhost();
    // Notifies the scripts if another action or a new model has interrupted the action DEBUT.
    if (enterFun &&
        !(_curAction == AnConst::DEBUT && _animationControl && _animationControl->willReportActionEnd()))
        enterActionCallBack({}, {});
}

void ThingPlayer::hide(HideReason reason, bool isHidden) {
    hideReasons = static_cast<std::uint8_t>(isHidden ? hideReasons | reason : hideReasons & ~reason);
    if (_root) _root->shown(hideReasons == 0);
}

void ThingPlayer::isFightCastRayStealth(bool isSeeThrough) {
    if (isSeeThrough != _isFightCastRayStealth) _fightCastRayStealthUseTime = 0.5f;
    _isFightCastRayStealth = isSeeThrough;
}

void ThingPlayer::updateTransparency(float deltaTime) {
    const float visibleAlpha = isBuffStealth ? 0.5f : 1;
    if (_fightCastRayStealthUseTime > 0)
        _fightCastRayStealthUseTime = std::max(0.0f, _fightCastRayStealthUseTime - deltaTime);
    // The model becomes transparent at once, but needs half a second to become visible again.
    const float recoveredFraction = 1 - 2 * _fightCastRayStealthUseTime;
    setMaterialAlpha(_isFightCastRayStealth
                         ? seeThroughAlpha
                         : seeThroughAlpha + (visibleAlpha - seeThroughAlpha) * recoveredFraction);
}

void ThingPlayer::setMaterialAlpha(float alpha) {
    for (const auto& hanger : effectList)
        hanger->hide(OtherBase::ownerIsTransparent, alpha == seeThroughAlpha);
    if (alpha == _curShowAlpha || !_avatar) return;
    _curShowAlpha = alpha;
    for (engine::Renderer& renderer : _avatar->collect<engine::Renderer>(engine::SearchScope::liveAndHidden))
        for (const auto& material : renderer.materials()) {
            if (!material || !material->has("_BaseColor")) continue;
            engine::Vector4 colour = material->vector("_BaseColor");
            colour.w = alpha;
            material->set("_BaseColor", colour);
        }
}

void ThingPlayer::showGhost(bool isShown) {
    _showGhost = isShown;
    isShown ? checkGhost() : clearGhost();
}

void ThingPlayer::checkGhost() {
    if (!_showGhost || !_avatar || _ghostCom) return;
    _ghostCom = _avatar->getOrAdd<AboutVFXGhostTrail>();
    _ghostCom->ghostMaterial = ShaderMananger::getInstance().getMaterial("AboutVFXGhostTrail");
    _ghostCom->skinnedMesh.clear();
    for (engine::SkinnedMeshRenderer& part : _root->collect<engine::SkinnedMeshRenderer>())
        _ghostCom->skinnedMesh.emplace_back(part);
    _ghostCom->openGhostTrail = true;
}

void ThingPlayer::clearGhost() {
    if (const auto trail = std::exchange(_ghostCom, nullptr)) trail->destroyNow();
}

}  // namespace client
