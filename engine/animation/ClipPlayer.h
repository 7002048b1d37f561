#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AnimationPlayer.h"
#include "engine/animation/ClipTargets.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

/// Base class of ClipPlayer and FlatFigure. It plays one clip at a time, and needs no AnimatorController.
class ClipPlayerBase : public AnimationPlayer {
public:
    enum class WrapMode : std::int32_t { once, loop };
    struct State {
        Handle<AnimationClip> clip;
        float speed = 1;  ///< 0 pauses the clip
        bool loops = true;
    };

    std::vector<State> states;
    bool playsOnAwake = true;  ///< plays the first clip whenever isLive() becomes true

    /// Plays a clip by its name, from the beginning. An unknown name changes nothing and returns false.
    bool play(std::string_view clipName);
    void stop() { start(-1); }
    bool isPlaying() const { return currentState >= 0; }

protected:
    void onEnabled() override;
    void updatePose(float seconds) override;
    void callEventFunctions() override;

private:
    void start(std::int32_t state);

    std::int32_t currentState = -1;   ///< index in `states`; -1 if no clip is playing
    float time = 0;                   ///< position in the current clip, in seconds
    Handle<AnimationClip> boundClip;  ///< the clip that `clipTargets` and `objectIndices` belong to
    ClipTargets clipTargets;
    ClipTargets::ObjectIndices objectIndices;
    ClipTargets::Pose lastPose;
    std::vector<std::string>
        pendingFunctions;  ///< functions of clip events that are still to be called, the oldest first
};

class ClipPlayer final : public ClipPlayerBase {};

/// An animated flat figure in a window: shapes or pictures on bones.
class FlatFigure final : public ClipPlayerBase {};

}  // namespace engine
