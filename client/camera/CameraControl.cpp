#include "client/camera/CameraControl.h"

#include "client/camera/CameraGyroController.h"
#include "client/config/views/SceneConfigData.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/TweenUtil.h"
#include "client/fight/FightPlayManager.h"
#include "client/scene/GameWorld.h"
#include "client/scene/Scene3DManager.h"
#include "client/ui/windows/MainWinDefine.h"
#include "client/ui/windows/OperateAlert.h"
#include "engine/animation/Animator.h"
#include "engine/app/Clock.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "engine/render/light/Surroundings.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <utility>

namespace client {

using engine::Camera;
using engine::Handle;
using engine::Rotation;
using engine::Transform;
using engine::Vector3;

Handle<CameraControl> CameraControl::Instance() {
    static Handle<CameraControl> instance;
    if (!instance)
        if (const auto camRoot = ContainerUtil::getConainer("camRoot"))
            instance = camRoot->add<CameraControl>();
    return instance;
}

Handle<Camera> CameraControl::mainCamera() {
    const auto object = ContainerUtil::getConainer("Main Camera");
    return object ? object->get<Camera>() : nullptr;
}

Handle<engine::Animator> CameraControl::mainCameraAnimator() {
    const auto camera = mainCamera();
    return camera ? camera->object().get<engine::Animator>() : nullptr;
}

void CameraControl::onCreated() {
    enabled(false);
    init();
}

void CameraControl::init() {
    MsgUtil::addEventListener(EventNames::SHOW_CAM_INFO, {this, &CameraControl::onShowCameraInfo});
    MsgUtil::addEventListener(EventNames::SCREEN_RESIZE, {this, &CameraControl::onScreenResize});
}

void CameraControl::onShowCameraInfo(const engine::Value& /*argument*/) {
    OperateAlert::show("panAngle:" + engine::toText(m_CameraViewHandle->panAngle()) +
                       "  tiltAngle:" + engine::toText(m_CameraViewHandle->tiltAngle()) +
                       "  distance:" + engine::toText(m_CameraViewHandle->distance()));
}

void CameraControl::onPaused() {
    MsgUtil::callFunc(EventNames::App_OnApplicationPause, 1);
}
void CameraControl::onResumed() {
    MsgUtil::callFunc(EventNames::App_OnApplicationPause, 0);
}

// Following an actor or a point.

Vector3 CameraControl::curOffset() const {
    if (_fightingCamOffset) return fightOffsetVec;
    return FightPlayManager::instance().isInFight ? fightNormalOffsetVec : offsetVec;
}

void CameraControl::SetFollowTarget(const Handle<Transform>& target) {
    if (!target) return enabled(false);
    followPos.reset();
    if (target != std::exchange(followTarget, target) && !GlobalVar::isMovingCam && !glide)
        transform().position(target->position() + curOffset());
    enabled(true);
}

void CameraControl::SetFollowTarget(float posX, float posY, float posZ) {
    const Vector3 pos(posX, posY, posZ);
    if (pos == Vector3(-1)) return enabled(false);
    SetFollowTarget(pos);
}

void CameraControl::SetFollowTarget(const Vector3& pos, const std::optional<Vector3>& rot) {
    followTarget = nullptr;
    followPos = pos;
    enabled(true);
    if (rot) transform().localEuler(*rot);
}

void CameraControl::onLateUpdate() {
    if (isInEntingRoom || curRoomId != 0) return;
    if (!_isGyroEnable) m_CameraViewHandle->enterFrame();
    if (GlobalVar::isMovingCam) return;
    if (glide)
        updateCameraTween();
    else if (followTarget)
        follow(followTarget->position());
    else if (followPos)
        follow(*followPos);
    else if (fightCameraLoopMove)
        fightCameraLoopMove->enterFrame(transform());
}

void CameraControl::follow(const Vector3& point) {
    const Vector3 from = transform().position();
    const Vector3 to = point + curOffset();
    if (glm::dot(to - from, to - from) < 0.00001f) return;
    transform().position(to);
    if (from == Vector3()) MsgUtil::callFunc(EventNames::CAM_ROOT_JUST_CHANGE_POS);
}

// Letting camRoot glide to a point.

void CameraControl::tweenCamToPos(const Vector3& pos, const std::optional<Vector3>& rot) {
    leaveCurrentRoom();
    engine::log::info("_isInEntingRoom False  {}   {}", engine::Clock::getInstance().realSeconds(),
                      engine::toText(glide.has_value()));
    setTweenCamCancel();
    glide = {pos, rot.value_or(Vector3())};
    SetFollowTarget(pos);
}

/// The glide begins in the first frame after tweenCamToPos().
void CameraControl::updateCameraTween() {
    if (std::exchange(glide->hasBegun, true)) {
        // Scripts may stop the tween, which then doesn't call tweenCamCallBack().
        if (TweenUtil::getTweenStruct(object()) < 0) glide.reset();
        return;
    }
    glide->pos += curOffset();
    TweenUtil::addTween(object(), twTime, 0, glide->pos, Rotation::fromEuler(glide->rot), std::nullopt,
                        {this, &CameraControl::tweenCamCallBack});
}

void CameraControl::tweenCamCallBack() {
    glide.reset();
    followPos.reset();
    MsgUtil::callFunc(EventNames::TWEEN_CAMERA_CALLBACK);
}

void CameraControl::setTweenCamCancel() {
    TweenUtil::stop(object());
    const auto cancelledGlide = std::exchange(glide, std::nullopt);
    if (!cancelledGlide || !cancelledGlide->hasBegun) return;
    transform().localPosition(cancelledGlide->pos);
    transform().localEuler(cancelledGlide->rot);
}

void CameraControl::StopCamMove() {
    if (GlobalVar::gameWorld) GlobalVar::gameWorld->removeCamMoveTween();
}

/// If camRoot is gliding to a point, it jumps there, because followPos already contains that point.
void CameraControl::stopTurning() {
    TweenUtil::stop(object());
    if (glide && glide->hasBegun) glide.reset();
}

void CameraControl::resetCamRootRot() {
    stopTurning();
    transform().localRotation({});
}

void CameraControl::rotCamRootTo(const Vector3& rot) {
    stopTurning();
    TweenUtil::addTween(object(), 0.25f, 0, std::nullopt, Rotation::fromEuler(rot), std::nullopt);
}

void CameraControl::rotCamTo(float panAngle, float tiltAngle, std::int32_t steps) {
    m_CameraViewHandle->rotCamTo(panAngle, tiltAngle, steps);
}

// The camera settings of a scene.

void CameraControl::updateToDefault(std::int32_t sceneId, bool force) {
    if (curRoomId != 0) return;
    GameWorld::initCamera();  // GameWorld::init() also calls this, but only after the login
    const auto scene = SceneConfigData::getConfigDataBySceneId(sceneId);
    if (scene->isFightScene() == 1) initCamOffset();
    // camRoot is reset first, because the camera is placed relative to it.
    StopCamMove();
    resetCamRootRot();
    setTweenCamCancel();
    transform().localPosition({});
    updateViewHandle(sceneId, force);
    applyCameraSettings(sceneId);
    SetFollowTarget(scene->defaultLookPos());
}

void CameraControl::applyCameraSettings(std::int32_t sceneId) {
    const auto scene = SceneConfigData::getConfigDataBySceneId(sceneId);
    Camera& camera = *mainCamera();
    camera.isOrthographic = scene->isOrthographic() == 1;
    if (camera.isOrthographic)
        camera.orthographicSize = scene->orthographicSize();
    else
        SetCameraFieldOfView(scene->orthographicSize());
    camera.clear = scene->support_skybox() == 1 ? Camera::Clear::sky : Camera::Clear::colour;
    camera.nearPlane = scene->nearClipPlaneCfgVal() == 0 ? 0.3f : scene->nearClipPlaneCfgVal();
    camera.farPlane = scene->farClipPlaneCfgVal() == 0 ? 1000 : scene->farClipPlaneCfgVal();
    camera.usesOcclusionCulling = scene->occlusionCulling() == 1;
    camera.isDeferred = scene->rendringPath() != 0;
    const Handle<engine::Material> sky = engine::Surroundings::current().sky;
    if (sky && camera.clear == Camera::Clear::sky) {
        sky->set("_EnableRotation", 1.0f);
        sky->set("_Rotation", scene->skybox_rot());
    }
    auto& quality = engine::Quality::getInstance();
    quality.wantsDepthTexture = scene->depthTexture() == 1;
    quality.wantsOpaqueTexture = scene->opaqueTexture() == 1;
}

void CameraControl::updateViewHandle(std::int32_t sceneId, bool force) {
    if (!LuaConfigUtil::hasConfig({SceneConfigData::sceneConfigStr, sceneId})) return;
    const auto scene = SceneConfigData::getConfigDataBySceneId(sceneId);
    const float pan = scene->defaultPanAngle(), tilt = scene->defaultTiltAngle();
    const float distance = scene->defaultDistance();
    // The gyro is switched off and on again, so that it stores the camera's new pose as its rest pose.
    const bool wasGyroEnabled = _isGyroEnable;
    setGyroEnable(false);
    m_CameraViewHandle->updateDefault(pan, tilt, distance, distance, distance, force);
    setGyroEnable(wasGyroEnabled);
}

/// Reads the offsets and limits for fights from the table "tb_fight_const". Later calls do nothing.
void CameraControl::initCamOffset() {
    const auto fightConstant = [](const char* row) {
        return TableCell({"tb_fight_const", row, "jsonvalue"});
    };
    if (fightNormalOffsetVec != Vector3()) return;
    fightNormalOffsetVec = fightConstant("fight_normalcam_offset").as<Vector3>();
    if (fightOffsetVec == Vector3()) fightOffsetVec = fightConstant("fight_camscale_offset").as<Vector3>();
    const TableCell limit = fightConstant("fight_cam_rot_Limit");
    fightCamRotLimit[2] = Range::between(limit[1].as<float>(), limit[2].as<float>());
}

void CameraControl::checkLoginCameraRoot() {
    fightingCamOffset(false);
    transform().localPosition({});
    mainCamera()->transform().localEuler({0, -134, 0});
}

void CameraControl::initFightCameraLoopMove(std::int32_t sceneId) {
    fightCameraLoopMove.reset();
    if (FightPlayManager::instance().fightViewType() == 1 && sceneId != -1)
        fightCameraLoopMove.emplace(sceneId, fightNormalOffsetVec);
}

void CameraControl::updateFightCameraLoopMovePause(bool isPaused) {
    if (!fightCameraLoopMove || FightPlayManager::instance().fightViewType() != 1) return;
    fightCameraLoopMove->updatePause(isPaused);
    if (isPaused) {
        const auto thingsParent = ContainerUtil::getConainer("Thing");
        if (thingsParent) SetFollowTarget(thingsParent->transform().localPosition(), fightDefaultRot);
    } else {
        setTweenCamCancel();
        followTarget = nullptr;
        followPos.reset();
    }
}

// Settings of the main camera.

void CameraControl::setCameraEnable(bool isOn) {
    _camState = isOn;
    updateCameraEnabled();
}

void CameraControl::setCameraSuspended(bool isSuspended) {
    isCameraSuspended = isSuspended;
    updateCameraEnabled();
}

void CameraControl::updateCameraEnabled() const {
    const bool isCameraOn = _camState || engine::platform() == engine::Platform::windowsEditor;
    if (const auto camera = mainCamera()) camera->enabled(isCameraOn && !isCameraSuspended);
}

void CameraControl::SetCameraFieldOfView(float degrees) {
    const auto& screen = engine::Screen::getInstance();
    const float relativeAspectRatio = static_cast<float>(screen.width() * MainWinDefine::DEFAULT_HEIGHT) /
                                      static_cast<float>(screen.height() * MainWinDefine::DEFAULT_WIDTH);
    fittedFieldOfView = degrees * (1 + std::max(0.0f, 1 - relativeAspectRatio));
    fieldOfView = degrees;
    mainCamera()->fieldOfView = fittedFieldOfView;
}

void CameraControl::onScreenResize(const engine::Value& /*argument*/) {
    const auto camera = mainCamera();
    if (!camera || camera->fieldOfView != fittedFieldOfView) return;  // a skill has set its own field of view
    if (fieldOfView == 0)
        applyRoomFieldOfView();
    else
        SetCameraFieldOfView(fieldOfView);
}

void CameraControl::setMainCamCullingMask() {
    namespace layer = engine::layer;
    mainCamera()->layers = static_cast<std::int32_t>(layer::mask(
        layer::standard, layer::ground, layer::ui3D, layer::skillEffect, layer::uiModel, layer::actor));
}

void CameraControl::setGyroEnable(bool isOn) {
    const auto camera = mainCamera();
    const auto gyroController = camera ? camera->object().get<CameraGyroController>() : nullptr;
    if (!gyroController) return;
    if (isOn && !_isGyroEnable) gyroController->storeRestPose();
    gyroController->enabled(isOn && !FightPlayManager::instance().onSettingTeam());
    _isGyroEnable = isOn;
}

// Dragging by the player.

void CameraControl::cameraMoveHorizontal(float pixelsToLeft, float pixelsDown) {
    if (GlobalVar::isActing || !followPos) return;
    const auto scene = SceneConfigData::getConfigDataBySceneId(Scene3DManager::instance().curShowSceneId());
    if (!scene->canDrag()) return;
    const Transform& camera = mainCamera()->transform();
    const Vector3 displacement = 0.01f * (pixelsToLeft * camera.right() + pixelsDown * camera.forward());
    followPos->x += displacement.x;
    followPos->z += displacement.z;
    if (GlobalVar::bCameraDragRange) {
        followPos->x = Range{scene->dragSectionH_max(), scene->dragSectionH_min()}.clamp(followPos->x);
        followPos->z = Range{scene->dragSectionV_max(), scene->dragSectionV_min()}.clamp(followPos->z);
    }
    MsgUtil::callFunc(EventsDefine::CAMERA_CONTROL_MOVE, *followPos);
}

void CameraControl::SetRotation(float pixelsToLeft, float pixelsDown) {
    if (FightPlayManager::instance().fightViewType() != 0 || !isCanRotation()) return;
    constexpr float degreesPerPixel = 0.1f;
    Vector3 angles = transform().localEuler() - degreesPerPixel * Vector3(0, pixelsToLeft, pixelsDown);
    const RotationLimits& limits = _camRotLimitType == 2 ? customCamRotLimit : fightCamRotLimit;
    for (int axis = 0; axis < 3; ++axis) {
        if (limits[axis] == Range()) continue;
        if (angles[axis] > 180) angles[axis] -= 360;
        angles[axis] = limits[axis].clamp(angles[axis]);
    }
    transform().localEuler(angles);
    setShowResetCamIcon(true);
}

bool CameraControl::isCanRotation() const {
    return _isCanRotation && !GlobalVar::isMovingCam;
}

void CameraControl::SetCanRotation(bool isAllowed) {
    _isCanRotation = isAllowed;
    if (!isAllowed) customCamRotLimit = {};
}

void CameraControl::setCustomCamRotLimit(std::int32_t rotDir, float min, float max) {
    if (rotDir >= 0 && rotDir < 3) customCamRotLimit[rotDir] = Range::between(min, max);
}

void CameraControl::setShowResetCamIcon(bool isShown) {
    if (isShown != std::exchange(_showResetCamIcon, isShown))
        MsgUtil::callFunc(EventNames::MsgUtil_showResetCamIcon, isShown);
}

}  // namespace client
