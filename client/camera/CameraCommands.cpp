#include "client/camera/CameraControl.h"
#include "client/camera/CameraGyroController.h"
#include "client/camera/CameraShake.h"
#include "client/camera/LensAnimationManager.h"
#include "client/lua/LuaCommand.h"
#include "client/lua/LuaUtilParts.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

namespace client {
namespace {

using engine::script::Table;

engine::Handle<CameraGyroController> gyroController() {
    const auto camera = CameraControl::mainCamera();
    return camera ? camera->object().get<CameraGyroController>() : nullptr;
}

void toggleGyroscope() {
    // This isn't read from CameraControl::isGyroEnable(), so that the first call always switches the
    // gyroscope off, and the second one switches it on.
    static bool isGyroEnabled = true;
    isGyroEnabled = !isGyroEnabled;
    if (isGyroEnabled) {
        engine::Gyroscope& gyroscope = engine::Input::getInstance().gyroscope;
        if (gyroscope.isPresent) gyroscope.isOn = true;
        if (const auto camera = CameraControl::mainCamera())
            camera->object().getOrAdd<CameraGyroController>();
    }
    if (const auto rig = CameraControl::Instance()) rig->setGyroEnable(isGyroEnabled);
}

void enterRoom(const Table& room) {
    // The camera never flies to the room: the field "skipCamTrans" of `room` has no effect.
    const auto roomId = room.parse<std::int32_t>("roomId");
    const bool showLoading = parseOptionalField<bool>(room, "showLoading").value_or(false);
    if (const auto rig = CameraControl::Instance()) rig->enterMainUIRoom(roomId, true, showLoading);
}

std::int32_t curRoomId() {
    const auto rig = CameraControl::Instance();
    return rig ? rig->curRoomId : 0;
}

void setShakeScreen(const Table& shake) {
    const engine::Vector3 strength(shake.parse<float>("Vx"), shake.parse<float>("Vy"),
                                   shake.parse<float>("Vz"));
    const auto duration = shake.parse<float>("timeLasts");
    const auto vibrato = shake.parse<std::int32_t>("frequency");
    if (const auto cameraShake = CameraShake::Instance())
        cameraShake->doCamShake(duration, strength, vibrato);
}

void lensAnimation(bool endsAnimation, const Table& animation) {
    const std::string name = endsAnimation || !animation ? "" : animation.parse<std::string>("antName");
    const auto lensAnimations = LensAnimationManager::instance();
    if (!lensAnimations) return;
    if (endsAnimation)
        lensAnimations->onExitCam();
    else
        lensAnimations->playLensAnimation(name);
}

}  // namespace

LuaCommands cameraCommands() {
    static constexpr LuaCommand commands[]{
        {106, "moves the camera to a room of the main hall; needs a table with roomId",
         [](const Table& room) { enterRoom(room); }},
        {110, "toggles whether the camera turns with the device", [] { toggleGyroscope(); }},
        {122, "sets how fast the camera's follower springs back after the device was turned, from 0 to 1",
         [](float rate) {
             if (const auto controller = gyroController()) controller->restoreRateFollower = rate;
         }},
        {127, "sets how fast the camera springs back after the device was turned, from 0 to 1",
         [](float rate) {
             if (const auto controller = gyroController()) controller->restoreRate = rate;
         }},
    };
    return commands;
}

void bindCamera(LuaUtilBinding& luaUtil) {
    luaUtil.function<&setShakeScreen>("setShakeScreen")
        .function<&lensAnimation,
                  [](std::int32_t endsAnimation, const Table& animation) {
                      lensAnimation(endsAnimation != 0, animation);
                  }>("lensAnimation")
        .function<&curRoomId>("getCurRoomId");
}

}  // namespace client
