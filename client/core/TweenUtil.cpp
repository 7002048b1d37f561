#include "client/core/TweenUtil.h"

#include "client/core/FrameTimerManager.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/math/Blend.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace client {
namespace {

using engine::Rotation;
using engine::Transform;
using engine::Vector3;
using engine::VoidCallback;

struct TweenStateStruct {
    float time;
    float delay;
    std::optional<Vector3> targetPos;
    std::optional<Rotation> targetRot;
    std::optional<Vector3> targetScale;
    VoidCallback callFun;
    VoidCallback callLuaFun;

    bool setStart = false;
    Vector3 startPos{};
    Rotation startRot{};
    Vector3 startScale{};

    void advance(Transform& transform, float playedFraction) {
        if (!std::exchange(setStart, true)) {
            startPos = transform.localPosition();
            startRot = transform.localRotation();
            startScale = transform.localScale();
        }
        if (targetPos) transform.localPosition(engine::blend(startPos, *targetPos, playedFraction));
        if (targetRot) transform.localRotation(engine::blend(startRot, *targetRot, playedFraction));
        if (targetScale) transform.localScale(engine::blend(startScale, *targetScale, playedFraction));
    }

    void finish(Transform& transform) const {
        if (targetPos) transform.localPosition(*targetPos);
        if (targetRot) transform.localRotation(*targetRot);
        if (targetScale) transform.localScale(*targetScale);
        callFun();
        callLuaFun();
    }
};

struct TweenStruct {
    engine::Handle<engine::SceneObject> go;
    double startTime;  // the delays of all steps count from this time
    std::vector<TweenStateStruct> states;
};

struct Tweens {
    // An object without steps doesn't move any more. Only onEnterFrame() removes it from this list, because
    // the other functions may be called while onEnterFrame() iterates over the list.
    std::vector<TweenStruct> list;
    bool isRunning = false;

    auto find(engine::Handle<engine::SceneObject> object) {
        return std::ranges::find(list, object, &TweenStruct::go);
    }
};

Tweens& tweens() {
    static Tweens& instance = *new Tweens;
    return instance;
}

}  // namespace

void TweenUtil::addTweenLua(SceneObject object, float time, float delay, const Target& targetPos,
                            const TargetRotation& targetRot, const Target& targetScale,
                            const VoidCallback& callFun, const VoidCallback& callLuaFun) {
    if (!targetPos && !targetRot && !targetScale) return;
    auto& list = tweens().list;
    auto tween = tweens().find(object);
    if (tween == list.end()) tween = list.insert(tween, {object, 0, {}});
    tween->startTime = engine::Clock::getInstance().gameSeconds();
    tween->states.push_back({time, delay, targetPos, targetRot, targetScale, callFun, callLuaFun});
    if (!std::exchange(tweens().isRunning, true))
        FrameTimerManager::getInstance().add("TweenUtil", 0.001f, &TweenUtil::onEnterFrame);
}

void TweenUtil::addTween(SceneObject object, float time, float delay, const Target& targetPos,
                         const TargetRotation& targetRot, const Target& targetScale,
                         const VoidCallback& callFun) {
    addTweenLua(object, time, delay, targetPos, targetRot, targetScale, callFun, nullptr);
}

void TweenUtil::addTween(SceneObject object, float time, float delay, float px, float py, float pz, float rx,
                         float ry, float rz, float sx, float sy, float sz, const VoidCallback& callFun) {
    addTween(object, time, delay, Vector3(px, py, pz), Rotation::fromEuler({rx, ry, rz}), Vector3(sx, sy, sz),
             callFun);
}

void TweenUtil::addTweenTargetPos(SceneObject object, float time, float delay, float tx, float ty, float tz,
                                  const VoidCallback& callFun) {
    addTween(object, time, delay, Vector3(tx, ty, tz), std::nullopt, std::nullopt, callFun);
}

void TweenUtil::addTweenTargetScale(SceneObject object, float time, float delay, float sx, float sy, float sz,
                                    const VoidCallback& callFun) {
    addTween(object, time, delay, std::nullopt, std::nullopt, Vector3(sx, sy, sz), callFun);
}

void TweenUtil::addTweenTargetRot(SceneObject object, float time, float delay, float rx, float ry, float rz,
                                  const VoidCallback& callFun) {
    addTween(object, time, delay, std::nullopt, Rotation::fromEuler({rx, ry, rz}), std::nullopt, callFun);
}

void TweenUtil::addTransTween(SceneObject object, float time, float delay, const Vector3& targetPos) {
    addTween(object, time, delay, targetPos, std::nullopt, std::nullopt);
}

void TweenUtil::stop(SceneObject object) {
    const auto tween = tweens().find(object);
    if (tween == tweens().list.end()) return;
    // The steps are removed first, because destroying a callback may run code that uses TweenUtil.
    const auto removedSteps = std::exchange(tween->states, {});
}

void TweenUtil::dispose() {
    engine::log::info("TweenUtil dispose!");
    stopEnterFrame();
    std::vector<std::vector<TweenStateStruct>> removedSteps;
    for (TweenStruct& tween : tweens().list) removedSteps.push_back(std::exchange(tween.states, {}));
}

std::int32_t TweenUtil::getTweenStruct(SceneObject object) {
    auto& list = tweens().list;
    const auto tween = tweens().find(object);
    return tween == list.end() || tween->states.empty() ? -1
                                                        : static_cast<std::int32_t>(tween - list.begin());
}

void TweenUtil::onEnterFrame(float) {
    const double now = engine::Clock::getInstance().gameSeconds();
    auto& list = tweens().list;
    // The loops use indexes, because a callback may add steps and end any of them.
    for (std::size_t i = 0; i < list.size(); ++i) {
        for (std::size_t k = 0; k < list[i].states.size();) {
            TweenStruct& tween = list[i];
            if (!tween.go) {
                const auto removedSteps = std::exchange(tween.states, {});
                break;
            }
            TweenStateStruct& step = tween.states[k];
            const auto elapsedTime = static_cast<float>(now - tween.startTime);
            if (elapsedTime > step.delay + step.time) {
                // The step is removed first, or callbacks that throw would be called again in each frame.
                const TweenStateStruct finishedStep = std::move(step);
                tween.states.erase(tween.states.begin() + static_cast<std::ptrdiff_t>(k));
                finishedStep.finish(tween.go->transform());
                continue;
            }
            if (elapsedTime > step.delay)
                step.advance(tween.go->transform(), (elapsedTime - step.delay) / step.time);
            ++k;
        }
    }
    std::erase_if(list, [](const TweenStruct& tween) { return tween.states.empty(); });
    if (list.empty()) stopEnterFrame();
}

void TweenUtil::stopEnterFrame() {
    if (std::exchange(tweens().isRunning, false))
        FrameTimerManager::getInstance().removeCallback(&TweenUtil::onEnterFrame);
}

}  // namespace client
