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

/// Called once, when the file of an effect has been loaded.
using LoadCallback = engine::VoidCallback;

/// Adds up the pauses of something that is timed in real time.
class PausedTime {
public:
    /// Tells whether that was a change.
    bool updateGamePause(bool isPause);
    bool isPause() const { return _isPause; }
    /// Seconds of all pauses that are over.
    double allPauseTime() const { return _allPauseTime; }
    /// The same with the pause that still lasts.
    double pauseTimeUntilNow() const;

private:
    double _startPauseTime = 0;
    double _allPauseTime = 0;
    bool _isPause = false;
};

/// One effect that is played. It borrows a model from a bundle when that is loaded, and gives it back in
/// disposeObject(). Derived classes place and move the model. Its times are real time, at the speed of the
/// fight and without the pauses. Only EffectManager makes, moves and disposes effects. Main thread only.
class BaseEffect : public engine::Shared {
public:
    using Object = engine::Handle<engine::SceneObject>;
    using Thing = std::shared_ptr<ThingPlayer>;
    using Vec = std::shared_ptr<VecData>;

    static constexpr float framesPerSecond = 30;          ///< of the times in "tb_effect"
    static inline std::int32_t curLodLevel = 2;           ///< of all effects, see ParticleLOD
    static inline bool needCheckSkillParticleNum = true;  ///< each logs how many particle systems it has

    /// There must be a row of this id in "tb_effect".
    explicit BaseEffect(std::string eId);

    const std::string eId;
    std::int32_t skillStep = 0;  ///< of the skill that plays it; to be set before play()

    /// Plays from `startPlayer` to `targetPlayer`, which may be null. Positions are in units of the scene.
    /// The first call loads the model; then play() is called again to place it.
    virtual void play(const Thing& startPlayer, const Thing& targetPlayer, const engine::Vector3& moveTarget,
                      const Vec& pos, const Vec& rot, const Vec& scale, const LoadCallback& loadedCB);
    /// Ends the effect for good. A second call is harmless.
    virtual void disposeObject();
    bool isDisposed() const { return wasDisposed; }

    /// Called in each step of EffectManager.
    virtual void onEnterFrame(float deltaTime);
    /// True when its time is over, unless it stays until somebody disposes it.
    bool canDispose() const;
    /// Whether it hangs on this thing, and has to be disposed together with it.
    virtual bool checkDisposeEffect(const ThingPlayer& /*s*/) const { return false; }

    /// See EffectManager::DISPOSE_TYPE_AUTO.
    std::int32_t disposeType() const { return _disposeType; }
    void setDisposeType(std::int32_t type) { _disposeType = type; }

    /// Takes over the speed of the fight.
    void updateSpeed();
    virtual void setPlaySpeed(float speed);
    void updateGamePause(bool isPause);

    const Object& avatar() const { return _avatar; }  ///< its model; none until it is there
    /// The path of its bundle.
    const std::string& effectPath();

protected:
    void onMade() override;
    virtual void initFromConfig();
    virtual void loadBodyComplete(LoadRequest& lr, const engine::Value& paramObj);
    virtual bool canPlayEffect() const { return true; }
    /// Puts the model into its place. The effect's lifetime begins here.
    virtual void initEffectPos(const Thing& self, const Thing& targetPlayer, const Vec& pos, const Vec& rot,
                               const Vec& scale);
    /// True while it flies to its target, which it also does when there is nothing to see of it.
    virtual bool isOnTheWay() const { return false; }

    void startLife();
    void endLife() { bEndTime = true; }
    /// True when there is nothing to see of it: its file can't be loaded, too many of its models are in use,
    /// or the object on which it hangs is gone.
    bool isMissing() const { return hasNothingToShow; }

    std::shared_ptr<const EffectConfigData> config;
    float volumeRatio = 1;  ///< the target's size, relative to a usual body
    double endTime = -1;    ///< its lifetime in seconds; below 0 before and after that
    Thing _self, _target;
    engine::Handle<ParticleLOD> _particleLOD;

private:
    void loadBody();
    void loadFailed(LoadRequest& lr);
    void playWithoutModel();
    void clearRes();
    void checkLodSetting();
    void checkParticleNum() const;

    std::int32_t posType = -1;  ///< 2 is at the target
    std::string epath;          ///< the model's name in the bundle
    std::int32_t limitNum = -1;
    float recovery = -1;  ///< frames that it lives
    std::string floderStr;
    std::string callFunStr;
    std::string _effectPath;

    std::string effPath;  ///< of the load that is under way or done
    std::shared_ptr<M3dLoadParam> effRes;
    Object _avatar;
    bool hasModel = false;  ///< it has borrowed one, which others may have destroyed
    bool hasNothingToShow = false;
    bool wasDisposed = false;

    Vec _pos, _rot, _scale;
    engine::Vector3 _moveTarget{};
    LoadCallback _loadedCB;

    std::int32_t _disposeType = -1;
    double startTime = 0;
    double pausedBefore = 0;  ///< seconds of the pauses before startTime
    bool bEndTime = false;
    PausedTime pauses;
};

}  // namespace client
