#pragma once

#include "engine/animation/Animated.h"
#include "engine/animation/AnimatorController.h"
#include "engine/animation/Moved.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

/// Plays the clips of its controller on its object and on what lies below. Code writes parameters, mostly
/// "action"; the controller knows which state that means. A written parameter takes effect with the next
/// pose: in the same frame if it was written in an update.
///
/// When its object is hidden, the animator is reset, and begins anew when the object is shown. When only the
/// component is switched off, it keeps everything, also the functions that its clips have still to call.
class Animator final : public Animated {
public:
    /// Without a controller, all objects stay as they last stood.
    const Handle<AnimatorController>& controller() const { return ownController; }
    void controller(const Handle<AnimatorController>& controller);

    float speed = 1;          ///< 0 freezes it; the pose is still written in each frame
    bool keepsState = false;  ///< also while its object is hidden

    /// Without a controller there are none. Writing a parameter that doesn't exist does nothing.
    std::size_t parameterCount() const;
    std::int32_t integer(std::string_view parameter) const;
    void integer(std::string_view parameter, std::int32_t value);
    /// Stays set until a way of the controller uses it.
    void trigger(std::string_view trigger);

    /// Moves on at once, in addition to the regular step of each frame. With 0 seconds, only written
    /// parameters take effect. Functions that are due in that time are called in the next regular step.
    void advance(float seconds);
    /// Jumps to a state of this layer, or with -1 of the first layer that has it. A time of 1 is the end of
    /// its clip. What the clip would have called up to there is skipped.
    void play(std::string_view state, std::int32_t layer = -1, float time = 0);
    /// Begins anew in the default states, with the parameters at 0.
    void restart();

    /// How far the first layer is in its state; in a blend, in the new one. Written parameters count already.
    struct Progress {
        float time = 0;         ///< 1 is the end of the clip; in loops it grows on
        std::int32_t path = 0;  ///< see AnimatorController::State
    };
    Progress progress();

    /// Where the clips have left the objects. A copy of the model gets this, too, so that it can return to
    /// the pose at rest if it was made in the middle of an action.
    std::vector<Moved::Left> left() const { return moved.leave(shown); }
    void left(std::vector<Moved::Left> earlier);

protected:
    void onDisabled() override;
    void pose(float seconds) override;
    void tell() override;

private:
    using State = AnimatorController::State;
    using Transition = AnimatorController::Transition;

    struct Layer {
        std::size_t state = 0;
        std::uint32_t entry = 0;    ///< grows with each state that is entered
        float time = 0;             ///< in its clip
        std::int32_t rounds = 0;    ///< that are over
        std::vector<bool> asked{};  ///< parameters that were written, and that no way has used yet
        bool hasEnded = false;      ///< its clip; a way that this opens is taken next
        float left = 0;             ///< seconds of the frame after the end, for the next state

        Moved::Pose from{};        ///< the pose from which it blends; empty without a blend
        Moved::Places goesOver{};  ///< the objects that blend: those of this state and the one before
        float blend = 0;           ///< seconds that the blend takes
        float blended = 0;
    };
    struct Due {
        std::size_t layer;
        std::uint32_t entry;
        std::string function;
    };

    /// Finds the objects of all clips, unless that is done. False without a controller.
    bool prepare();
    /// Follows the ways that written parameters have opened, or that the end of a clip opens. Comes before
    /// functions of clips are called and before progress() answers.
    void followTransitions(std::size_t layer, bool atEnd = false);
    const Transition* findOpenTransition(std::size_t layer, bool atEnd) const;
    void enter(std::size_t layer, std::size_t state, float blend);
    /// Moves a layer on in time. False if its pose stays the same.
    bool pass(std::size_t layer, float seconds);
    void listEvents(std::size_t layer, const AnimationClip& clip, float from, float to);
    void reset();

    Handle<AnimatorController> ownController;
    std::vector<std::int32_t> integers;
    std::vector<bool> triggers;
    std::vector<Layer> layers;
    std::vector<Due> due;  ///< functions that are still to be called, the oldest first
    std::uint32_t entries = 0;

    bool isBound = false;
    Moved moved;
    std::vector<std::vector<Moved::Places>> places;  ///< by layer and state
    Moved::Pose shown;                               ///< the pose that was written last
    std::uint32_t shownEntry = 0;                    ///< `entries` at that time; 0 after a reset
};

}  // namespace engine
