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
}

void ClipPlaying::onEnabled() {
    Animated::onEnabled();
    if (playsOnAwake && !states.empty()) start(0);
}

void ClipPlaying::pose(float seconds) {
    if (playing < 0 || playing >= static_cast<std::int32_t>(states.size())) return;
    const State& state = states[playing];
    if (!state.clip) return;
    const AnimationClip& clip = *state.clip;
    if (boundClip != state.clip) {
        boundClip = state.clip;
        moved.clear();
        places = moved.add(object(), clip);
    }

    const float left = std::isfinite(state.speed) ? std::max(seconds * state.speed, 0.0f) : 0;
    if (left > 0) clip.listEvents(time, time + left, due);
    time += left;
    if (time >= clip.length) {
        if (state.loops) {
            time = std::fmod(time, clip.length);
            clip.listEvents(0, time, due);
        } else {
            time = clip.length;
            playing = -1;
        }
    }
    Moved::Pose pose = moved.rest();
    Moved::sample(clip, places, time, pose);
    moved.write(pose);
}

void ClipPlaying::tell() {
    for (const std::string& function : std::exchange(due, {})) {
        if (!isLive()) return;
        callBeside(function);
    }
}

}  // namespace engine
