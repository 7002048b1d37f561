#include "client/camera/CameraControl.h"
#include "client/core/StillToCome.h"
#include "client/lua/LuaCommand.h"
#include "client/lua/LuaUtilParts.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

namespace client {
namespace {

using engine::script::Table;

/// None when the device's movements don't move the camera.
engine::Handle<CameraGyroController> gyroscopeCamera() {
    const auto camera = engine::Camera::main();
    return camera ? camera->object().get<CameraGyroController>() : nullptr;
}

void switchGyroscope() {
    static bool isOpenGyro = true;
    isOpenGyro = !isOpenGyro;
    if (isOpenGyro) {
        engine::Gyroscope& gyroscope = engine::Input::getInstance().gyroscope;
        if (gyroscope.isPresent) gyroscope.isOn = true;
        if (const auto camera = engine::Camera::main()) camera->object().getOrAdd<CameraGyroController>();
    }
    if (const auto rig = CameraControl::Instance()) rig->setGyroEnable(isOpenGyro);
}

void enterRoom(const Table& room) {
    // The camera never flies there, whatever the field "skipCamTrans" says.
    const auto roomId = room.parse<std::int32_t>("roomId");
    const bool showLoading = parseIfThere<bool>(room, "showLoading").value_or(false);
    if (const auto rig = CameraControl::Instance()) rig->enterMainUIRoom(roomId, true, showLoading);
}

std::int32_t curRoomId() {
    const auto rig = CameraControl::Instance();
    return rig ? rig->curRoomId : 0;
}

void setShakeScreen(const Table& shake) {
    CameraShake::doCamShake(shake.parse<float>("timeLasts"),
                            {shake.parse<float>("Vx"), shake.parse<float>("Vy"), shake.parse<float>("Vz")},
                            shake.parse<std::int32_t>("frequency"), 90, false, true);
}

void lensAnimation(bool isExit, const Table& animation) {
    if (isExit)
        LensAnimationManager::onExitCam();
    else if (animation)
        LensAnimationManager::playLensAnimation(animation.parse<std::string>("antName"));
}

}  // namespace

LuaCommands cameraCommands() {
    static constexpr LuaCommand commands[]{
        {106, "goes to a room of the main hall", [](const Table& room) { enterRoom(room); }},
        {110, "lets the device's movements turn the view, or no longer", [] { switchGyroscope(); }},
        {122, "how fast what follows that view springs back",
         [](float rate) {
             if (const auto camera = gyroscopeCamera()) camera->restoreRateFollower = rate;
         }},
        {127, "how fast that view springs back",
         [](float rate) {
             if (const auto camera = gyroscopeCamera()) camera->restoreRate = rate;
         }},
    };
    return commands;
}

void bindCamera(LuaUtilBinding& luaUtil) {
    luaUtil.function<&setShakeScreen>("setShakeScreen")
        .function<&lensAnimation>("lensAnimation")
        .function<&curRoomId>("getCurRoomId");
}

}  // namespace client
