#pragma once

#include "client/data/VecData.h"
#include "client/resource/loader/LoadRequest.h"
#include "engine/core/Callback.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>
#include <string>

namespace engine {
class SceneObject;
}

namespace client {

class EffectConfigData;
class M3dLoadParam;
class ParticleLOD;
class ThingPlayer;

/// Called when the file of an effect has been loaded, once for each copy of the effect.
using LoadCallback = engine::VoidCallback;

/// Measures how long something was paused, in seconds of real time.
class PauseTimer {
public:
    /// Begins or ends a pause. False if nothing has changed.
    bool updateGamePause(bool isPause);
    bool isPause() const { return _isPause; }
    double endedPauseTime() const { return _allPauseTime; }
    /// Total seconds of all pauses, including the current one.
    double pauseTimeUntilNow() const;

private:
    double _startPauseTime = 0;
    double _allPauseTime = 0;
    bool _isPause = false;
};

/// A visual effect that is being played. It borrows its model from a bundle when the bundle is loaded, and
/// returns it in disposeObject(). Derived classes place and move the model. The effect's lifetime is real
/// time without pauses, and shorter in a fast fight. Only EffectManager creates, updates and disposes
/// effects, but an effect whose model can't be placed disposes itself. Main thread only.
class BaseEffect : public engine::Shared {
public:
    using Object = engine::Handle<engine::SceneObject>;
    using Thing = std::shared_ptr<ThingPlayer>;
    using SharedVecData = std::shared_ptr<VecData>;

    static constexpr float framesPerSecond = 30;          ///< frame rate of the times in "tb_effect"
    static inline std::int32_t curLodLevel = 2;           ///< level of detail of all effects, see ParticleLOD
    static inline bool needCheckSkillParticleNum = true;  ///< each effect logs its number of particle systems

    /// The table "tb_effect" must have a row with this id.
    explicit BaseEffect(std::string eId);

    const std::string eId;
    std::int32_t skillStep = 0;  ///< the step of the skill that plays this effect; must be set before play()

    /// Plays the effect from `startPlayer` to `targetPlayer`, which may be null. Positions are in world
    /// units. The first call loads the model. When it is loaded, play() is called again to place it.
    virtual void play(const Thing& startPlayer, const Thing& targetPlayer, const engine::Vector3& moveTarget,
                      const SharedVecData& pos, const SharedVecData& rot, const SharedVecData& scale,
                      const LoadCallback& loadedCB);
    /// Ends the effect for good. A second call is harmless.
    virtual void disposeObject();
    bool isDisposed() const { return wasDisposed; }

    /// Called by EffectManager in each of its steps.
    virtual void onEnterFrame(float deltaTime);
    /// True when the effect's time is over. Always false for an effect that stays until it is disposed by its
    /// type, see EffectManager::disposeEffectByDisposeType().
    bool canDispose() const;
    /// True if the effect is attached to this actor and must be disposed together with him.
    virtual bool checkDisposeEffect(const ThingPlayer& /*actor*/) const { return false; }

    /// When the effect is removed, see EffectManager::DISPOSE_TYPE_AUTO.
    std::int32_t disposeType() const { return _disposeType; }
    void setDisposeType(std::int32_t type) { _disposeType = type; }

    /// Plays the effect at the current speed of the fight.
    void updateSpeed();
    virtual void setPlaySpeed(float speed);
    void updateGamePause(bool isPause);

    const Object& avatar() const { return _avatar; }  ///< the effect's model; null until it is loaded
    /// The path of the bundle with the effect's model.
    const std::string& effectPath();

protected:
    void onConstructed() override;
    virtual void initFromConfig();
    virtual void loadBodyComplete(LoadRequest& request, const engine::Value& paramObj);
    virtual bool canPlayEffect() const { return true; }
    /// Places the model. The effect's lifetime begins here.
    virtual void initEffectPos(const Thing& self, const Thing& targetPlayer, const SharedVecData& pos,
                               const SharedVecData& rot, const SharedVecData& scale);
    /// True while the effect flies to its target, even if it has no model to show.
    virtual bool isFlyingToTarget() const { return false; }

    void startLifetime();
    void endLifetime() { bEndTime = true; }
    /// True if the effect has no model to show, for example because its file can't be loaded.
    bool isModelMissing() const { return _isModelMissing; }

    std::shared_ptr<const EffectConfigData> config;
    float volumeRatio = 1;  ///< size of the target, relative to a normal body
    double endTime = -1;    ///< lifetime in seconds; negative before it begins
    Thing _self, _target;
    engine::Handle<ParticleLOD> _particleLOD;

private:
    void loadBody();
    void onLoadFailed(LoadRequest& request);
    void playWithoutModel();
    void clearRes();
    void checkLodSetting();
    void checkParticleNum() const;

    std::int32_t posType = -1;  ///< 2: the effect is played at the target
    std::string epath;          ///< the model's name in the bundle
    std::int32_t limitNum = -1;
    float recovery = -1;  ///< the effect's lifetime in frames
    std::string floderStr;
    std::string callFunStr;
    std::string _effectPath;

    std::string effPath;  ///< path of the bundle that is loading or loaded
    std::shared_ptr<M3dLoadParam> effRes;
    Object _avatar;
    bool hasBorrowedModel = false;  ///< a model was taken from effRes; it may have been destroyed meanwhile
    bool _isModelMissing = false;
    bool wasDisposed = false;

    SharedVecData _pos, _rot, _scale;
    engine::Vector3 _moveTarget{};
    LoadCallback _loadedCB;

    std::int32_t _disposeType = -1;
    double startTime = 0;
    double pauseTimeBeforeStart = 0;  ///< seconds of the pauses before startTime
    bool bEndTime = false;
    PauseTimer pauseTimer;
};

}  // namespace client
