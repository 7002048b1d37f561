#pragma once

#include "client/camera/CameraControl.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/scene/light/ModelLightManager.h"
#include "engine/core/Shared.h"
#include "engine/render/Camera.h"

#include <string>

namespace client {

/// The world of a player who has entered the game. So far it only knows that he has. There is one for the
/// whole process, which each entry starts anew. Main thread only.
class GameWorld : public engine::Shared {
public:
    void init() {
        initCamera();
        ModelLightManager::instance().initModelLight(ContainerUtil::getConainer("Thing"));
        MsgUtil::addEventListener(EventsDefine::CONFIG_LOADED, {this, &GameWorld::onConfigLoaded});
    }
    void dispose() {
        MsgUtil::removeEventListener(EventsDefine::CONFIG_LOADED, {this, &GameWorld::onConfigLoaded});
        if (const auto rig = CameraControl::Instance()) rig->SetFollowTarget(nullptr);
    }

    /// What the player sees the world with, and the rig that it hangs on. Before the login they are known
    /// from the first scene on that a script opens.
    static inline engine::Handle<engine::Camera> main_camera;
    static inline engine::Handle<engine::SceneObject> main_cameraRoot;
    static void initCamera() {
        main_camera = CameraControl::mainCamera();
        main_cameraRoot = ContainerUtil::getConainer("camRoot");
        if (const auto rig = CameraControl::Instance()) rig->init();
    }

    // Nothing yet: the blur behind a window, and the effect under the finger.
    static void initBlurVolume() {}
    void checkBlurEffect(bool /*on*/, bool /*force*/) {}
    void onWinChangeDestroyEff(const std::string& /*winName*/) {}
    static void setBlurVolumeValue(float /*grabWidth*/, float /*grabHeight*/, float /*size*/) {}
    /// Nor does anything move the camera of the map.
    void removeCamMoveTween() {}

private:
    void onConfigLoaded(const engine::Value&) {
        GlobalVar::isInGame = 1;
        GlobalVar::reconnect = 0;
    }
};

}  // namespace client
