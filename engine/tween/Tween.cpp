#include "engine/tween/Tween.h"

#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/math/Rotation.h"
#include "engine/math/Rounding.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <functional>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

namespace engine {

/// How a tween reads and changes its target.
struct Tween::Motion {
    std::function<Vector3()> read;  ///< returns the value from which the tween starts
    std::function<void(const Vector3& value, float playedFraction)> write;
    std::optional<Vector3> end;                 ///< if empty, the tween ends with its start value
    std::shared_ptr<Vector3> shakeOffset = {};  ///< the current offset of a shake; null for other tweens
    std::optional<Vector3> start = {};          ///< empty until the tween has begun
};

/// All tweens that run, in the order in which they were made.
class RunningTweens : public Permanent {
public:
    static RunningTweens& getInstance() {
        static RunningTweens& instance = *new RunningTweens;
        return instance;
    }

    void add(std::shared_ptr<Tween> tween) { tweens.push_back(std::move(tween)); }

    /// Loops by index, because the callbacks may add tweens. These start in the next frame.
    template <class Function>
    void forEach(const Function& function) {
        for (std::size_t i = 0, count = tweens.size(); i < count; ++i) {
            const std::shared_ptr<Tween> tween = tweens[i];
            if (tween->isActive) function(*tween);
        }
    }

    /// Called often, so this loop doesn't copy the pointers as forEach() does. That is safe, because
    /// Tween::stop() calls no code that changes the list.
    void stop(const Handle<Tracked>& target) {
        for (const std::shared_ptr<Tween>& tween : tweens)
            if (tween->belongsTo(target)) tween->stop();
    }

private:
    RunningTweens() {
        Frame::getInstance().addCallback(FrameMoment::tweens, {this, &RunningTweens::advance});
    }

    void advance() {
        forEach([](Tween& tween) { tween.advance(); });
        const auto isRunning = [](const std::shared_ptr<Tween>& tween) { return tween->isActive; };
        const auto firstEnded = std::stable_partition(tweens.begin(), tweens.end(), isRunning);
        const std::vector endedTweens(std::make_move_iterator(firstEnded),
                                      std::make_move_iterator(tweens.end()));
        tweens.erase(firstEnded, tweens.end());
        // This comes last, because releaseCallbacks() destroys the callbacks and the objects that only they
        // own. The destructor of such an object may stop other tweens.
        for (const std::shared_ptr<Tween>& tween : endedTweens) tween->releaseCallbacks();
    }

    std::vector<std::shared_ptr<Tween>> tweens;
};

namespace {

/// The offsets of a shake. All swings take equally long, and the last one leads back to the offset 0.
class ShakeOffsets {
public:
    explicit ShakeOffsets(const Shake& shake) : shake(shake) {}

    Vector3 at(float playedFraction) {
        const float swingProgress = playedFraction * (static_cast<float>(std::max(shake.count, 0)) + 1);
        if (const int swingIndex = truncated(swingProgress); swingIndex != currentSwingIndex) {
            startOffset = swingIndex == 0 ? Vector3() : endOffset;
            endOffset = swingIndex < shake.count ? nextOffset(swingIndex) : Vector3();
            currentSwingIndex = swingIndex;
        }
        return startOffset +
               (endOffset - startOffset) *
                   easedProgress(Ease::standard, swingProgress - static_cast<float>(currentSwingIndex));
    }

private:
    Vector3 nextOffset(int swingIndex) {
        const auto randomAngle = [this] { return random::real(-shake.randomness, shake.randomness); };
        angle += 180 + randomAngle();
        const Vector3 direction = Rotation::fromEuler({0, randomAngle(), angle}) * axis::right;
        // Along at least one axis, the offset is as large as the strength of the shake. It is never larger.
        const Vector3 maxOffset = glm::abs(shake.strength);
        const Vector3 fullOffset = normalized(direction * maxOffset) * glm::length(maxOffset);
        const float remainingStrength =
            shake.fadesOut ? 1 - static_cast<float>(swingIndex) / static_cast<float>(shake.count) : 1;
        return glm::clamp(fullOffset, -maxOffset, maxOffset) * remainingStrength;
    }

    Shake shake;
    float angle = random::real(0, 360);
    int currentSwingIndex = -1;
    Vector3 startOffset;
    Vector3 endOffset;
};

}  // namespace

// The functions below make tweens that keep a reference to the target's transform. That is safe, because a
// tween doesn't run after its target has been destroyed.

std::shared_ptr<Tween> Tween::move(SceneObject& target, const Vector3& end, float duration) {
    Transform& transform = target.transform();
    const auto read = [&transform] { return transform.localPosition(); };
    const auto write = [&transform](const Vector3& value, float) { transform.localPosition(value); };
    return make<Tween>(target, duration, std::make_unique<Motion>(read, write, end));
}

std::shared_ptr<Tween> Tween::moveY(SceneObject& target, float end, float duration) {
    Transform& transform = target.transform();
    const auto read = [&transform] { return transform.localPosition(); };
    const auto write = [&transform](const Vector3& value, float) {
        const Vector3 position = transform.localPosition();
        transform.localPosition({position.x, value.y, position.z});
    };
    return make<Tween>(target, duration, std::make_unique<Motion>(read, write, Vector3(0, end, 0)));
}

std::shared_ptr<Tween> Tween::scale(SceneObject& target, float end, float duration) {
    Transform& transform = target.transform();
    const auto read = [&transform] { return transform.localScale(); };
    const auto write = [&transform](const Vector3& value, float) { transform.localScale(value); };
    return make<Tween>(target, duration, std::make_unique<Motion>(read, write, Vector3(end)));
}

std::shared_ptr<Tween> Tween::shake(SceneObject& target, const Shake& shake) {
    Transform& transform = target.transform();
    const auto shakeOffset = std::make_shared<Vector3>();
    const auto forEachOtherShake = [&target, shakeOffset](const auto& function) {
        RunningTweens::getInstance().forEach([&](Tween& other) {
            const Motion& motion = *other.motion;
            if (motion.shakeOffset && motion.shakeOffset != shakeOffset && motion.start &&
                other.belongsTo(target))
                function(motion);
        });
    };
    const auto read = [&transform, forEachOtherShake] {
        Vector3 restPosition = transform.localPosition();
        forEachOtherShake([&](const Motion& other) { restPosition = *other.start; });
        return restPosition;
    };
    const auto write = [&transform, forEachOtherShake, shakeOffset, offsets = ShakeOffsets(shake),
                        snapsToWholeUnits = shake.snapsToWholeUnits](const Vector3& restPosition,
                                                                     float playedFraction) mutable {
        Vector3 position = restPosition;
        forEachOtherShake([&](const Motion& other) { position += *other.shakeOffset; });
        const Vector3 withoutThisShake = position;
        if (playedFraction < 1) position += offsets.at(playedFraction);
        if (playedFraction < 1 && snapsToWholeUnits) position = glm::roundEven(position);
        *shakeOffset = position - withoutThisShake;
        transform.localPosition(position);
    };
    return make<Tween>(target, shake.duration,
                       std::make_unique<Motion>(read, write, std::nullopt, shakeOffset));
}

std::shared_ptr<Tween> Tween::number(float start, float end, float duration, Callback<void(float)> write,
                                     const Handle<Tracked>& target) {
    const auto read = [start] { return Vector3(start, 0, 0); };
    const auto writeNumber = [write = std::move(write)](const Vector3& value, float) { write(value.x); };
    return make<Tween>(target, duration, std::make_unique<Motion>(read, writeNumber, Vector3(end, 0, 0)));
}

void Tween::stopAll(const Handle<Tracked>& target) {
    RunningTweens::getInstance().stop(target);
}

void Tween::finishAll(const Handle<Tracked>& target) {
    RunningTweens::getInstance().forEach([&](Tween& tween) {
        if (tween.belongsTo(target)) tween.finish();
    });
}

Tween::Tween(const Handle<Tracked>& target, float duration, std::unique_ptr<Motion> motion)
    : duration(duration),
      target(target),
      hasTarget(target != Handle<Tracked>()),  // true also for a target that is already destroyed
      motion(std::move(motion)),
      lastCountedFrame(Clock::getInstance().frameCount()) {}

Tween::~Tween() = default;

void Tween::onConstructed() {
    RunningTweens::getInstance().add(std::static_pointer_cast<Tween>(shared_from_this()));
}

void Tween::restart(const Vector3& start, const Vector3& end) {
    if (!isRunning()) return;
    motion->start = start;
    motion->end = end;
    elapsed = std::min(elapsed, double{delay});
    isFinishing = false;
    lastCountedFrame = Clock::getInstance().frameCount();
}

void Tween::stop() {
    isActive = false;
}

void Tween::finish() {
    if (!isRunning()) return;
    elapsed = double{delay} + duration;
    // onUpdate, which show(1) calls, may call finish() again.
    if (std::exchange(isFinishing, true)) return;
    show(1);
    isFinishing = false;
    // onUpdate may have stopped or restarted the tween, or destroyed its target.
    if (!isRunning() || !isOver()) return;
    isActive = false;
    runGuarded("end of a tween", onEnd);
}

void Tween::advance() {
    const Clock& clock = Clock::getInstance();
    if (lastCountedFrame != clock.frameCount()) elapsed += clock.frameSeconds();
    lastCountedFrame = clock.frameCount();
    if (!isRunning()) return stop();
    if (static_cast<float>(elapsed) < delay) return;
    if (isOver())
        finish();
    else
        show(secondsSinceStart() / duration);
}

float Tween::secondsSinceStart() const {
    return std::max(static_cast<float>(elapsed - delay), 0.0f);
}

void Tween::show(float playedFraction) {
    if (!motion->start) motion->start = motion->read();
    const Vector3 start = *motion->start, end = motion->end.value_or(start);
    const Vector3 value =
        playedFraction < 1 ? start + (end - start) * easedProgress(ease, playedFraction) : end;
    runGuarded("step of a tween", [&] { motion->write(value, playedFraction); });
    if (isRunning()) runGuarded("update of a tween", onUpdate);
}

void Tween::releaseCallbacks() {
    // The callbacks may own this tween. If they weren't cleared, neither would ever be freed.
    motion.reset();
    onUpdate = {};
    onEnd = {};
}

}  // namespace engine
