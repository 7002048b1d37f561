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
    std::function<void(const Vector3& value, float part)> write;
    std::optional<Vector3> end;            ///< if empty, the tween ends with its start value
    std::shared_ptr<Vector3> thrown = {};  ///< the current offset of a shake; null for other tweens
    std::optional<Vector3> start = {};     ///< empty until the tween has begun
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
            if (tween->running) function(*tween);
        }
    }

    /// Called often, so this loop doesn't copy the pointers as forEach() does. That is safe, because
    /// Tween::stop() calls no code that changes the list.
    void stop(const Handle<Tracked>& target) {
        for (const std::shared_ptr<Tween>& tween : tweens)
            if (tween->belongsTo(target)) tween->stop();
    }

private:
    RunningTweens() { Frame::getInstance().at(FrameMoment::tweens, {this, &RunningTweens::advance}); }

    void advance() {
        forEach([](Tween& tween) { tween.advance(); });
        const auto isRunning = [](const std::shared_ptr<Tween>& tween) { return tween->running; };
        const auto firstEnded = std::stable_partition(tweens.begin(), tweens.end(), isRunning);
        const std::vector ended(std::make_move_iterator(firstEnded), std::make_move_iterator(tweens.end()));
        tweens.erase(firstEnded, tweens.end());
        // This comes last, because forget() destroys the callbacks and the objects that only they own. The
        // destructor of such an object may stop other tweens.
        for (const std::shared_ptr<Tween>& tween : ended) tween->forget();
    }

    std::vector<std::shared_ptr<Tween>> tweens;
};

namespace {

/// The offsets of a shake. All swings take equally long, and the last one leads back to the offset 0.
class ShakeOffsets {
public:
    explicit ShakeOffsets(const Shake& shake) : shake(shake) {}

    Vector3 at(float part) {
        const float way = part * (static_cast<float>(std::max(shake.count, 0)) + 1);
        if (const int now = truncated(way); now != number) {
            from = now == 0 ? Vector3() : to;
            to = now < shake.count ? next(now) : Vector3();
            number = now;
        }
        return from + (to - from) * eased(Ease::standard, way - static_cast<float>(number));
    }

private:
    Vector3 next(int now) {
        const auto randomAngle = [this] { return random::decimal(-shake.randomness, shake.randomness); };
        angle += 180 + randomAngle();
        const Vector3 side = Rotation::fromEuler({0, randomAngle(), angle}) * axis::right;
        // Along at least one axis, the offset is as large as the strength of the shake. It is never larger.
        const Vector3 maxOffset = glm::abs(shake.strength);
        const Vector3 full = normalized(side * maxOffset) * glm::length(maxOffset);
        const float rest = shake.fadesOut ? 1 - static_cast<float>(now) / static_cast<float>(shake.count) : 1;
        return glm::clamp(full, -maxOffset, maxOffset) * rest;
    }

    Shake shake;
    float angle = random::decimal(0, 360);
    int number = -1;
    Vector3 from;
    Vector3 to;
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
        const Vector3 now = transform.localPosition();
        transform.localPosition({now.x, value.y, now.z});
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
    const auto thrown = std::make_shared<Vector3>();
    const auto forEachOtherShake = [&target, thrown](const auto& function) {
        RunningTweens::getInstance().forEach([&](Tween& other) {
            const Motion& motion = *other.motion;
            if (motion.thrown && motion.thrown != thrown && motion.start && other.belongsTo(target))
                function(motion);
        });
    };
    const auto read = [&transform, forEachOtherShake] {
        Vector3 middle = transform.localPosition();
        forEachOtherShake([&](const Motion& other) { middle = *other.start; });
        return middle;
    };
    const auto write = [&transform, forEachOtherShake, thrown, throws = ShakeOffsets(shake),
                        inWholeUnits = shake.snapsToWholeUnits](const Vector3& middle, float part) mutable {
        Vector3 place = middle;
        forEachOtherShake([&](const Motion& other) { place += *other.thrown; });
        const Vector3 withoutThisShake = place;
        if (part < 1) place += throws.at(part);
        if (part < 1 && inWholeUnits) place = glm::roundEven(place);
        *thrown = place - withoutThisShake;
        transform.localPosition(place);
    };
    return make<Tween>(target, shake.duration, std::make_unique<Motion>(read, write, std::nullopt, thrown));
}

std::shared_ptr<Tween> Tween::number(float start, float end, float duration, Callback<void(float)> write,
                                     const Handle<Tracked>& target) {
    const auto read = [start] { return Vector3(start, 0, 0); };
    const auto pass = [write = std::move(write)](const Vector3& value, float) { write(value.x); };
    return make<Tween>(target, duration, std::make_unique<Motion>(read, pass, Vector3(end, 0, 0)));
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
    running = false;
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
    running = false;
    guarded("end of a tween", onEnd);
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

void Tween::show(float part) {
    if (!motion->start) motion->start = motion->read();
    const Vector3 start = *motion->start, end = motion->end.value_or(start);
    const Vector3 value = part < 1 ? start + (end - start) * eased(ease, part) : end;
    guarded("step of a tween", [&] { motion->write(value, part); });
    if (isRunning()) guarded("update of a tween", onUpdate);
}

void Tween::forget() {
    // The callbacks may own this tween. If they weren't cleared, neither would ever be freed.
    motion.reset();
    onUpdate = {};
    onEnd = {};
}

}  // namespace engine
