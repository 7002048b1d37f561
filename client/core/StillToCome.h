#pragma once

#include "engine/scene/Component.h"

#include <cstdint>
#include <functional>
#include <string>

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
};
struct EffectManager {
    static void playCollectedEffect() {}
};
struct FightPlayManager {
    /// Adds (state 0) or removes (1) a buff of somebody in the scene. Tests stand in for it.
    static inline std::function<void(std::int64_t roleId, std::int32_t buffId, std::int32_t state,
                                     std::int32_t buffUid)>
        updateBuff = [](std::int64_t, std::int32_t, std::int32_t, std::int32_t) {};
};

struct AudioManager {
    static void init() {}
    static void play(const std::string& /*id*/) {}
    static void removeAllSound() {}
};

}  // namespace stillToCome
}  // namespace client
