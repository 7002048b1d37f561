#pragma once

#include "engine/assets/Asset.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// What the start calls of subsystems that are still to come, at its place in the order. Whoever builds one
/// takes it out of here; a second class of that name wouldn't compile.
inline namespace stillToCome {

// The world.
class CameraShake : public engine::Component {
public:
    static void doCamShake(float /*duration*/, const engine::Vector3& /*strength*/, std::int32_t /*vibrato*/,
                           float /*randomness*/, bool /*snapping*/, bool /*fadeOut*/) {}
};
class CameraGyroController : public engine::Component {
public:
    static inline engine::Rotation initMainSceneCameraRotation = engine::Rotation::fromEuler({0, -134, 0});
    float restoreRate = 0.3f;
    float restoreRateFollower = 0.3f;
};
struct LensAnimationManager {
    static void playLensAnimation(const std::string& /*name*/) {}
    static void onExitCam() {}
};
class KeyBoardEvent : public engine::Component {};
struct ModelLightManager {
    static void resetModelLight() {}
    static void showHideModelMainLight(bool /*isMainScene*/) {}
    static void SetHightQualityShadowEnable(bool /*on*/) {}
    static void SetPlanarShadowEnable(bool /*on*/, float /*groundHeight*/) {}
};
struct TownSceneManager {
    static inline std::int32_t townSceneId = 0;
};
struct EffectManager {
    static void playCollectedEffect() {}
};
struct TextTweenDelay {
    static void updateFaceCam() {}
};
struct BaseEffect {
    static inline std::int32_t curLodLevel = 2;
    static inline bool needCheckSkillParticleNum = true;
};

// Who stands in it.
class ThingPlayer : public engine::Shared {
public:
    std::int32_t kind = 0;  ///< an AnKind
    virtual void doDiaup(float /*upTime*/, float /*downTime*/, std::int32_t /*type1*/, std::int32_t /*type2*/,
                         float /*height*/, bool /*doAction*/) {}
    virtual void setMaterialAlpha(float /*alpha*/) {}
};
class ActionControl : public engine::Shared {
public:
    virtual void setActionState(std::int32_t /*act*/, bool /*canMove*/, bool /*canFight*/, bool /*canRush*/,
                                bool /*canJump*/, bool /*canChangeAction*/, bool /*canJoyMove*/,
                                std::int32_t /*endTime*/, bool /*noMoveSpeed*/) {}
    virtual void disableActionState(std::int32_t /*act*/) {}
};
class AnimalPlayer : public ThingPlayer {
public:
    std::shared_ptr<ActionControl> ac = engine::make<ActionControl>();
    virtual void testHurt() {}
};
class RolePlayer : public AnimalPlayer {};

}  // namespace stillToCome
}  // namespace client
