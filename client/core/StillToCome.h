#pragma once

#include "engine/scene/Component.h"

#include <cstdint>

namespace client {

/// What the start calls of subsystems that are still to come, at its place in the order. Whoever builds one
/// takes it out of here; a second class of that name wouldn't compile.
inline namespace stillToCome {

// The world.
class CameraShake : public engine::Component {};
class KeyBoardEvent : public engine::Component {};
struct ModelLightManager {
    static void resetModelLight() {}
};
struct Scene3DManager {
    static inline std::int32_t curShowSceneId = 0;
    static void destoryAllScene() { curShowSceneId = 0; }
    static void showHideSceneContent(bool /*show*/) {}
    template <class Complete>
    static void OpenSceneBySceneId(std::int32_t sceneId, const Complete& compFunc, bool /*showProgress*/,
                                   std::int32_t /*fightRecordId*/) {
        compFunc(sceneId);
    }
};
struct EffectManager {
    static void playCollectedEffect() {}
};
struct CameraControl {
    static inline std::int32_t curRoomId = 0;
    static inline bool fightingCamOffset = false;
    static void initFightCameraLoopMove(std::int32_t /*sceneId*/) {}
    static void checkLoginCameraRoot() {}
    static void exitMainUIScene() {}
};

}  // namespace stillToCome
}  // namespace client
