#pragma once

#include "engine/assets/Asset.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace client {

class ThingPlayer;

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
struct CamFollowBackManager {
    static void checkStartMove(bool /*on*/) {}
    static void onCheckStartCamMove() {}
};

// What fights show. Tests look at what would have come.
struct EffectManager {
    using Thing = std::shared_ptr<ThingPlayer>;

    static void playCollectedEffect() {}
    static inline std::function<void(const Thing& owner, const std::string& eid, const engine::Vector3& pos,
                                     const Thing& target)>
        playActionEffect = [](const Thing&, const std::string&, const engine::Vector3&, const Thing&) {};
    static void checkDisposeEffectByPlayer(const ThingPlayer& /*thing*/) {}
};
/// A number that flies up from somebody.
struct FightNumber {
    std::int64_t roleId = 0;
    double num = 0;
    std::int32_t buffId = 0;
    std::string altas = {}, spriteName = {};
    std::int32_t type = 0;
    std::int32_t attSource = 0;
    engine::Vector3 showPos = {};
    engine::Handle<engine::SceneObject> parent = {};
    float aniSpeed = 1;
};
struct TextTweenDelay {
    static void updateFaceCam() {}
    /// Tells after how many seconds it shows.
    static inline std::function<float(const FightNumber&)> addTextTween = [](const FightNumber&) {
        return 0.0f;
    };
};
struct TextShowEffect {
    static inline std::function<void(std::int64_t roleId, const engine::Vector3& showPos,
                                     const engine::Handle<engine::SceneObject>& parent,
                                     const std::string& altas, const std::string& spriteName,
                                     const std::string& name)>
        addShowText = [](std::int64_t, const engine::Vector3&, const engine::Handle<engine::SceneObject>&,
                         const std::string&, const std::string&, const std::string&) {};
};
struct BaseEffect {
    static inline std::int32_t curLodLevel = 2;
    static inline bool needCheckSkillParticleNum = true;
};

}  // namespace stillToCome
}  // namespace client
