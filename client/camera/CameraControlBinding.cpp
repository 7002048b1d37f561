#include "client/camera/CameraControl.h"
#include "engine/render/Camera.h"
#include "engine/script/BoundClass.h"

#include <optional>

namespace client {
namespace {

using Rig = CameraControl;
using engine::Camera;
using engine::Vector3;
using Target = const engine::Handle<engine::Transform>&;
using OptionalAngles = const std::optional<Vector3>&;

// Functions for the camera that only scripts call.

void SetCameraOrthographic(Rig&, bool isOrthographic) {
    Rig::mainCamera()->isOrthographic = isOrthographic;
    if (isOrthographic) Rig::mainCamera()->fieldOfView = 24;
}
void SetCameraOrthographicSize(Rig&, float size) {
    Rig::mainCamera()->orthographicSize = size;
}
void SetCameraLocation(Rig&, float x, float y, float z) {
    Rig::mainCamera()->transform().localPosition({x, y, z});
}
void SetCameraRot(Rig&, float x, float y, float z) {
    Rig::mainCamera()->transform().localEuler({x, y, z});
}
void setCameraClearFlags(Rig&, std::int32_t type) {
    if (type == 1) Rig::mainCamera()->clear = Camera::Clear::sky;
    if (type == 2) Rig::mainCamera()->clear = Camera::Clear::colour;
}
/// For developers: hides the scene and its effects.
void gmSetCameraCullingMask(Rig&) {
    constexpr auto hiddenLayers = engine::layer::mask(engine::layer::standard, engine::layer::skillEffect);
    Rig::mainCamera()->layers &= ~static_cast<std::int32_t>(hiddenLayers);
}
/// For developers: makes the background green (true) or black (false).
void gmSetCamareBackgroundColor(Rig&, bool isGreen) {
    Rig::mainCamera()->background = {0, isGreen ? 1.0f : 0.0f, 0, 1};
}

}  // namespace

void bindCameraControl(const engine::script::Module& module) {
    module.bindClass<Rig, engine::Component>("CameraControl")
        .variableWithGetter<&Rig::Instance>("Instance")
        .method<&Rig::init>("init")
        .method<static_cast<void (Rig::*)(Target)>(&Rig::SetFollowTarget),
                static_cast<void (Rig::*)(float, float, float)>(&Rig::SetFollowTarget),
                static_cast<void (Rig::*)(const Vector3&, OptionalAngles)>(&Rig::SetFollowTarget)>(
            "SetFollowTarget")
        .field<&Rig::offsetVec>("offsetVec")
        .field<&Rig::fightNormalOffsetVec>("fightNormalOffsetVec")
        .field<&Rig::fightOffsetVec>("fightOffsetVec")
        .field<&Rig::fightDefaultRot>("fightDefaultRot")
        .method<&Rig::getOffsetVecY>("getOffsetVecY")
        .setter<&Rig::fightingCamOffset>("fightingCamOffset")
        .method<&Rig::onLateUpdate>("onLateUpdate")
        .method<&Rig::tweenCamToPos>("tweenCamToPos")
        .method<&Rig::setTweenCamCancel>("setTweenCamCancel")
        .field<&Rig::twTime>("twTime")
        .getter<&Rig::cameraViewHandle>("cameraViewHandle")
        .method<[](Rig& rig, float panAngle, float tiltAngle, std::optional<std::int32_t> steps) {
            rig.rotCamTo(panAngle, tiltAngle, steps.value_or(8));
        }>("rotCamTo")
        .method<[](Rig& rig, std::int32_t sceneId, std::optional<bool> force) {
            rig.updateToDefault(sceneId, force.value_or(true));
        }>("updateToDefault")
        .method<[](Rig& rig, std::int32_t sceneId, std::optional<bool> force) {
            rig.updateViewHandle(sceneId, force.value_or(false));
        }>("updateViewHandle")
        .method<&Rig::checkLoginCameraRoot>("checkLoginCameraRoot")
        .method<&Rig::updateFightCameraLoopMovePause>("updateFightCameraLoopMovePause")
        .method<&Rig::setCameraEnable>("setCameraEnable")
        .getter<&Rig::camState>("camState")
        .method<&Rig::SetCameraFieldOfView>("SetCameraFieldOfView")
        .method<&SetCameraOrthographic>("SetCameraOrthographic")
        .method<&SetCameraOrthographicSize>("SetCameraOrthographicSize")
        .method<&SetCameraLocation>("SetCameraLocation")
        .method<&SetCameraRot>("SetCameraRot")
        .method<&setCameraClearFlags>("setCameraClearFlags")
        .method<&Rig::setMainCamCullingMask>("setMainCamCullingMask")
        .method<&gmSetCameraCullingMask>("gmSetCameraCullingMask")
        .method<&gmSetCamareBackgroundColor>("gmSetCamareBackgroundColor")
        // Does nothing: the camera that draws models in the game's windows keeps its field of view.
        .method<[](Rig&, std::int32_t) {}>("setMainModelCamFOV")
        .method<&Rig::setGyroEnable>("setGyroEnable")
        .getter<&Rig::isGyroEnable>("isGyroEnable")
        .method<&Rig::SetCanRotation>("SetCanRotation")
        .getter<&Rig::isCanRotation>("isCanRotation")
        .method<&Rig::setCamRotLimitType>("setCamRotLimitType")
        .method<&Rig::setCustomCamRotLimit>("setCustomCamRotLimit")
        .method<&Rig::setShowResetCamIcon>("setShowResetCamIcon")
        .method<&Rig::rotCamRootTo>("rotCamRootTo")
        .method<&Rig::resetCamRootRot>("resetCamRootRot")
        .field<&Rig::isInEntingRoom>("isInEntingRoom")
        .method<[](Rig& rig, std::optional<std::int32_t> roomId, std::optional<bool> skipTrans,
                   std::optional<bool> showLoading) {
            rig.enterMainUIRoom(roomId.value_or(0), skipTrans.value_or(false), showLoading.value_or(false));
        }>("enterMainUIRoom")
        .method<&Rig::afterBlackEff>("afterBlackEff")
        .method<&Rig::afterWhiteEff>("afterWhiteEff")
        .method<&Rig::hideOtherRoom>("hideOtherRoom")
        .method<&Rig::exitMainUIScene>("exitMainUIScene");
}

}  // namespace client
