#pragma once

#include "engine/animation/Animated.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/Moved.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

/// Plays one of its clips at a time, without a controller: for simple things that move by themselves.
class ClipPlayer final : public Animated {
public:
    struct State {
        Handle<AnimationClip> clip;
        float speed = 1;  ///< 0 pauses it
        bool loops = true;
    };

    std::vector<State> states;
    bool playsOnAwake = true;  ///< the first one, whenever it is shown

    /// By the name of its clip, from the beginning. False when there is none.
    bool play(std::string_view clip);
    void stop() { playing = -1; }
    bool isPlaying() const { return playing >= 0; }

protected:
    void onEnabled() override;
    void pose(float seconds) override;
    void tell() override;

private:
    void start(std::int32_t state);

    std::int32_t playing = -1;
    float time = 0;  ///< in its clip
    Handle<AnimationClip> boundClip;
    Moved moved;
    Moved::Places places;
    std::vector<std::string> due;
};

}  // namespace engine
