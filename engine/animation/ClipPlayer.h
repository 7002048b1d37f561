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
    bool playsOnAwake = true;  ///< plays the first clip whenever it is shown

    /// Plays a clip by its name, from the beginning. An unknown name changes nothing and returns false.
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
    Moved::Pose shown;             ///< the pose that was written last
    std::vector<std::string> due;  ///< functions that the clip has still to call, the oldest first
};

/// Moves simple things that need no controller. Pausing an effect also pauses the ClipPlayers in it.
class ClipPlayer final : public ClipPlaying {};

/// A flat figure in a window: shapes or pictures on bones.
class FlatFigure final : public ClipPlaying {};

}  // namespace engine
