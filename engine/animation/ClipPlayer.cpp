#include "engine/animation/ClipPlayer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

bool ClipPlaying::play(std::string_view clip) {
    const auto found = std::ranges::find_if(
        states, [clip](const State& state) { return state.clip && state.clip->name() == clip; });
    if (found == states.end()) return false;
    start(static_cast<std::int32_t>(found - states.begin()));
    return true;
}

void ClipPlaying::start(std::int32_t state) {
    playing = state;
    time = 0;
    due.clear();
}

void ClipPlaying::onEnabled() {
    AnimationPlayer::onEnabled();
    if (playsOnAwake && !states.empty()) start(0);
}

void ClipPlaying::pose(float seconds) {
    if (playing < 0 || playing >= static_cast<std::int32_t>(states.size())) return;
    const State& state = states[playing];
    if (!state.clip) return;
    const AnimationClip& clip = *state.clip;
    if (boundClip != state.clip) {
        boundClip = state.clip;
        moved.clear(moved.leave(shown));
        places = moved.add(object(), clip);
    }

    float left = std::isfinite(seconds * state.speed) ? std::max(seconds * state.speed, 0.0f) : 0;
    for (int rounds = 0; left > 0 && time + left >= clip.length; ++rounds) {
        clip.listEvents(time, clip.length, due);
        left -= clip.length - time;
        time = 0;
        if (rounds == maxLoopsPerFrame) left = std::fmod(left, clip.length);
        if (state.loops) continue;
        time = clip.length;
        left = 0;
        playing = -1;
    }
    if (left > 0) clip.listEvents(time, time + left, due);
    time += left;
    shown = moved.rest();
    ClipTargets::sample(clip, places, time, shown);
    moved.write(shown);
}

void ClipPlaying::tell() {
    // A called function may disable this component, start another clip or destroy any object.
    while (isLive() && !due.empty()) {
        const std::string function = std::move(due.front());
        due.erase(due.begin());
        callOnComponents(function);
    }
}

}  // namespace engine
