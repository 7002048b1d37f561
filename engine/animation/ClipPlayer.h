#pragma once

#include "engine/animation/Animated.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/Moved.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

/// Plays one of its clips at a time, without a controller.
class ClipPlaying : public Animated {
public:
    enum class Wrap : std::int32_t { once, loop };
    struct State {
        Handle<AnimationClip> clip;
        float speed = 1;  ///< 0 pauses it
        bool loops = true;
    };

    std::vector<State> states;
    bool playsOnAwake = true;  ///< the first one, whenever it is shown

    /// By the name of its clip, from the beginning. An unknown one changes nothing, and answers false.
    bool play(std::string_view clip);
    void stop() { start(-1); }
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
    Moved::Pose shown;             ///< what was written last
    std::vector<std::string> due;  ///< still to be told by the clip that plays, the oldest first
};

/// Moves simple things that need no controller. Whoever pauses an effect pauses this, too.
class ClipPlayer final : public ClipPlaying {};

/// A flat figure in a window: shapes or pictures on bones.
class FlatFigure final : public ClipPlaying {};

}  // namespace engine
