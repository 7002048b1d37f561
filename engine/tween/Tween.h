#pragma once

#include "engine/core/Callback.h"
#include "engine/math/Ease.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>

namespace engine {

class SceneObject;

/// How the position of an object shakes. It ends where it began, and several shakes of one object add up.
struct Shake {
    float duration = 1;
    Vector3 strength{1, 1, 1};  ///< how far it goes along each axis
    int count = 10;             ///< how often it is thrown to another side
    float randomness = 90;      ///< degrees by which each throw may miss the opposite direction
    bool wholeUnits = false;
    bool fadesOut = true;
};

/// A change over time. It runs by itself, once per frame after the updates, in game time. It starts from the
/// value that the target has after the delay, and ends without onEnd when the target is destroyed. Any number
/// of tweens may run on one object. Keep the pointer only to change or stop the tween. Main thread only.
///
///     const auto rise = Tween::moveY(model, 2, 0.5f);
///     rise->ease = Ease::outCubic;
///     rise->onEnd = {this, &Actor::fall};
class Tween final : public Shared {
    struct Motion;

public:
    /// These change the local position, only its y, and the local scale of all axes at once.
    static std::shared_ptr<Tween> move(SceneObject& target, const Vector3& end, float duration);
    static std::shared_ptr<Tween> moveY(SceneObject& target, float end, float duration);
    static std::shared_ptr<Tween> scale(SceneObject& target, float end, float duration);
    static std::shared_ptr<Tween> shake(SceneObject& target, const Shake& shake);
    /// Passes a changing number to `write`. Given a target, it ends with that, and stopAll() includes it.
    static std::shared_ptr<Tween> number(float start, float end, float duration, Callback<void(float)> write,
                                         const Handle<Tracked>& target = {});

    /// Call stop() or finish() on all tweens of one target.
    static void stopAll(const Handle<Tracked>& target);
    static void finishAll(const Handle<Tracked>& target);

    // All of these may change while it runs.
    float duration;
    float delay = 0;
    Ease ease = Ease::standard;
    VoidCallback onUpdate;
    VoidCallback onEnd;

    /// Runs the whole duration again, between these values. A delay that is over isn't repeated. moveY() uses
    /// only the y of the values, number() only the x.
    void restart(const Vector3& start, const Vector3& end);

    /// Ends the tween where it is, without onEnd. After its end, stop() and finish() do nothing.
    void stop();
    /// Sets the end value at once and calls onEnd. Its own onUpdate may call this, too.
    void finish();
    /// Also false when its target has been destroyed.
    bool isRunning() const { return running && (!hasTarget || target); }

    /// Only the functions above call this.
    Tween(const Handle<Tracked>& target, float duration, std::unique_ptr<Motion> motion);
    ~Tween() override;

private:
    friend class RunningTweens;

    void onMade() override;
    bool isFor(const Handle<Tracked>& other) const { return hasTarget && target == other; }
    void advance();
    /// Seconds since the delay. A float like `duration`, or a tween of 0.1 s wouldn't be over after 0.1 s.
    float sinceStart() const;
    bool isOver() const { return !(sinceStart() < duration); }
    void show(float part);
    void forget();

    Handle<Tracked> target;
    bool hasTarget;
    std::unique_ptr<Motion> motion;
    double elapsed = 0;         ///< with the delay
    std::int64_t countedFrame;  ///< the last frame that `elapsed` includes
    bool running = true;
    bool isFinishing = false;
};

}  // namespace engine
