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
    Vector3 strength{1, 1, 1};       ///< how far the object moves along each axis
    int count = 10;                  ///< how often the object swings to another side
    float randomness = 90;           ///< random change of each swing's direction, in degrees
    bool snapsToWholeUnits = false;  ///< rounds each position to whole units
    bool fadesOut = true;
};

/// Changes a value over time. The engine updates all tweens once per frame, after Component::onUpdate(), on
/// game time. A tween starts from the value that its target has after the delay. If the target is destroyed,
/// the tween ends without calling onEnd. Any number of tweens may run on one object. The engine keeps a tween
/// alive until it ends, so callers need the pointer only to change or stop the tween. Main thread only.
///
///     const auto rise = Tween::moveY(model, 2, 0.5f);
///     rise->ease = Ease::outCubic;
///     rise->onEnd = {this, &Actor::fall};
class Tween final : public Shared {
    struct Motion;

public:
    /// move() changes the local position, moveY() only its y, and scale() the local scale of all axes.
    static std::shared_ptr<Tween> move(SceneObject& target, const Vector3& end, float duration);
    static std::shared_ptr<Tween> moveY(SceneObject& target, float end, float duration);
    static std::shared_ptr<Tween> scale(SceneObject& target, float end, float duration);
    static std::shared_ptr<Tween> shake(SceneObject& target, const Shake& shake);
    /// Calls `write` with a number that changes from `start` to `end`. If a target is given, the tween ends
    /// when the target is destroyed, and stopAll() and finishAll() can end it, too.
    static std::shared_ptr<Tween> number(float start, float end, float duration, Callback<void(float)> write,
                                         const Handle<Tracked>& target = {});

    static void stopAll(const Handle<Tracked>& target);
    static void finishAll(const Handle<Tracked>& target);

    // All of these may be changed while the tween runs.
    float duration;
    float delay = 0;
    Ease ease = Ease::standard;
    VoidCallback onUpdate;
    VoidCallback onEnd;

    /// Runs the whole duration again, between these values. A delay that is over isn't repeated. A tween of
    /// moveY() uses only the y of the values, and one of number() only the x. Does nothing if the tween has
    /// ended.
    void restart(const Vector3& start, const Vector3& end);

    /// Ends the tween at its current value, without calling onEnd. If it has ended, stop() and finish() do
    /// nothing.
    void stop();
    /// Sets the end value at once and calls onEnd. Even the tween's own onUpdate may call finish().
    void finish();
    bool isRunning() const { return isActive && (!hasTarget || target); }

    /// Only move(), number() and the other functions above call this.
    Tween(const Handle<Tracked>& target, float duration, std::unique_ptr<Motion> motion);
    ~Tween() override;

private:
    friend class RunningTweens;

    void onConstructed() override;
    bool belongsTo(const Handle<Tracked>& other) const { return hasTarget && target == other; }
    void advance();
    /// Seconds since the end of the delay. The result is a float, like `duration`. Otherwise a tween of 0.1 s
    /// wouldn't be over after 0.1 s, because the double 0.1 is less than the float 0.1.
    float secondsSinceStart() const;
    bool isOver() const { return !(secondsSinceStart() < duration); }
    void show(float playedFraction);
    void releaseCallbacks();

    Handle<Tracked> target;
    bool hasTarget;
    std::unique_ptr<Motion> motion;
    double elapsed = 0;             ///< in seconds, including the delay
    std::int64_t lastCountedFrame;  ///< the last frame that `elapsed` includes
    bool isActive = true;
    bool isFinishing = false;
};

}  // namespace engine
