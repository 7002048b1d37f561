#pragma once

#include "engine/core/Callback.h"
#include "engine/math/Ease.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>

namespace engine {

class SceneObject;

/// How a position shakes. It ends where it began. Several that shake one object add up.
struct Shake {
    float duration = 1;
    Vector3 strength{1, 1, 1};  ///< how far it goes along each axis
    int count = 10;             ///< how often it is thrown to another side
    float randomness = 90;      ///< degrees by which the next side may differ from the opposite one
    bool wholeUnits = false;
    bool fadesOut = true;
};

/// A change over time, which runs by itself once per frame in game time, after the updates. It starts from
/// the value that it finds, ends silently when its target is destroyed, and any number may run on one object.
/// Keep it only to change or stop it. Main thread only.
///
///     const auto rise = Tween::moveY(model, 2, 0.5f);
///     rise->ease = Ease::outCubic;
///     rise->onEnd = {this, &Actor::fall};
class Tween final : public Shared {
    struct Motion;

public:
    /// The local position, its y alone, the same scale for all axes.
    static std::shared_ptr<Tween> move(SceneObject& target, const Vector3& end, float duration);
    static std::shared_ptr<Tween> moveY(SceneObject& target, float end, float duration);
    static std::shared_ptr<Tween> scale(SceneObject& target, float end, float duration);
    static std::shared_ptr<Tween> shake(SceneObject& target, const Shake& shake);
    /// A number that is handed to a function. With a target it ends and is stopped with that.
    static std::shared_ptr<Tween> number(float start, float end, float duration, Callback<void(float)> write,
                                         const Handle<Tracked>& target = {});

    /// All that runs on one target, as stop() and finish() do.
    static void stopAll(const Handle<Tracked>& target);
    static void finishAll(const Handle<Tracked>& target);

    // All of these may change while it runs.
    float duration;
    float delay = 0;
    Ease ease = Ease::standard;
    VoidCallback onUpdate;
    VoidCallback onEnd;

    /// Runs its whole duration anew between other values, without the delay once that is over. moveY() takes
    /// only the y of them and number() only the x.
    void restart(const Vector3& start, const Vector3& end);

    /// Stays where it is, without the end callback. On one that has ended, this and finish() do nothing.
    void stop();
    /// Goes to its end value at once and calls onEnd. Its own update may call this, too.
    void finish();
    /// Not any more when its target is gone.
    bool isRunning() const { return running && (!hasTarget || target); }

    /// For the functions above.
    Tween(const Handle<Tracked>& target, float duration, std::unique_ptr<Motion> motion);
    ~Tween() override;

private:
    friend class RunningTweens;

    void onMade() override;
    bool isFor(const Handle<Tracked>& other) const { return hasTarget && target == other; }
    void advance();
    /// After the delay. Rounded as the numbers are, so that 0.1 s are over after 0.1 s.
    float sinceStart() const;
    bool isOver() const { return !(sinceStart() < duration); }
    void show(float part);
    void forget();

    Handle<Tracked> target;
    bool hasTarget;
    std::unique_ptr<Motion> motion;
    double elapsed = 0;         ///< with the delay
    std::int64_t countedFrame;  ///< the last one in `elapsed`
    bool running = true;
    bool isFinishing = false;
};

}  // namespace engine
