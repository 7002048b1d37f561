#include "engine/animation/ClipPlayer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

bool ClipPlayerBase::play(std::string_view clipName) {
    const auto found = std::ranges::find_if(
        states, [clipName](const State& state) { return state.clip && state.clip->name() == clipName; });
    if (found == states.end()) return false;
    start(static_cast<std::int32_t>(found - states.begin()));
    return true;
}

void ClipPlayerBase::start(std::int32_t state) {
    currentState = state;
    time = 0;
    pendingFunctions.clear();
}

void ClipPlayerBase::onEnabled() {
    AnimationPlayer::onEnabled();
    if (playsOnAwake && !states.empty()) start(0);
}

void ClipPlayerBase::updatePose(float seconds) {
    if (currentState < 0 || currentState >= static_cast<std::int32_t>(states.size())) return;
    const State& state = states[currentState];
    if (!state.clip) return;
    const AnimationClip& clip = *state.clip;
    if (boundClip != state.clip) {
        boundClip = state.clip;
        clipTargets.clear(clipTargets.listMovedObjects(lastPose));
        objectIndices = clipTargets.addClip(object(), clip);
    }

    float remainingSeconds = std::isfinite(seconds * state.speed) ? std::max(seconds * state.speed, 0.0f) : 0;
    for (int rounds = 0; remainingSeconds > 0 && time + remainingSeconds >= clip.length; ++rounds) {
        clip.listEvents(time, clip.length, pendingFunctions);
        remainingSeconds -= clip.length - time;
        time = 0;
        if (rounds == maxRoundsPerFrame) remainingSeconds = std::fmod(remainingSeconds, clip.length);
        if (state.loops) continue;
        time = clip.length;
        remainingSeconds = 0;
        currentState = -1;
    }
    if (remainingSeconds > 0) clip.listEvents(time, time + remainingSeconds, pendingFunctions);
    time += remainingSeconds;
    lastPose = clipTargets.poseWithoutClips();
    ClipTargets::sample(clip, objectIndices, time, lastPose);
    clipTargets.applyPose(lastPose);
}

void ClipPlayerBase::callEventFunctions() {
    // A called function may disable this component, start another clip or destroy any object.
    while (isLive() && !pendingFunctions.empty()) {
        const std::string function = std::move(pendingFunctions.front());
        pendingFunctions.erase(pendingFunctions.begin());
        callOnComponents(function);
    }
}

}  // namespace engine
