#pragma once

#include "engine/animation/Animated.h"
#include "engine/animation/AnimatorController.h"
#include "engine/animation/Moved.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

/// Plays the clips of its controller on its object and on what lies below. Code writes parameters, mostly
/// "action"; the controller knows which state that means. What is written counts from the next frame's
/// animation on.
///
/// When its object is hidden, it goes back to the beginning, and starts afresh when shown.
class Animator final : public Animated {
public:
    /// None leaves everything as it last stood.
    const Handle<AnimatorController>& controller() const { return controlledBy; }
    void controller(const Handle<AnimatorController>& controller);

    float speed = 1;          ///< 0 freezes it; the pose is still written in each frame
    bool keepsState = false;  ///< also while hidden

    /// Without a controller there are none, and writing does nothing. Nor does it for an unknown name.
    std::size_t parameterCount() const;
    std::int32_t integer(std::string_view parameter) const;
    void integer(std::string_view parameter, std::int32_t value);
    /// Waits until a way uses it.
    void trigger(std::string_view trigger);

    /// Takes a step by itself: with 0 seconds, what was written counts now.
    void advance(float seconds);
    /// Jumps to a state of one layer, or of the first one that has it; 1 is the end of its clip. Tells of
    /// nothing.
    void play(std::string_view state, std::int32_t layer = -1, float time = 0);
    /// From the default states, with the parameters at 0.
    void restart();

    /// Of the lowest layer; while one state goes over into another, of the new one. What was written counts.
    struct Progress {
        float time = 0;         ///< 1 is one full play, in loops it grows on
        std::int32_t path = 0;  ///< see AnimatorController::State
    };
    Progress progress();

protected:
    void onDisabled() override;
    void pose(float seconds) override;
    void tell() override;

private:
    using State = AnimatorController::State;
    using Way = AnimatorController::Way;

    struct Layer {
        std::size_t state = 0;
        std::uint32_t entry = 0;  ///< grows with each state that is entered
        float time = 0;           ///< in its clip
        std::int32_t rounds = 0;  ///< that are over
        bool isAsked = false;     ///< somebody wrote a parameter, and no way has used it yet
        bool hasEnded = false;    ///< its clip; the way that this opens, if any, is still to come
        float left = 0;           ///< seconds of the frame after the end, for the next state

        Moved::Pose from{};  ///< from which it goes over
        float blend = 0;     ///< seconds in all
        float blended = 0;
    };
    struct Due {
        std::size_t layer;
        std::uint32_t entry;
        std::string function;
    };

    /// False without a controller.
    bool prepare();
    void takeWays(std::size_t layer, bool atEnd);
    const Way* openWay(std::size_t layer, bool atEnd) const;
    void enter(std::size_t layer, std::size_t state, float blend);
    void pass(std::size_t layer, float seconds);
    void listEvents(std::size_t layer, const AnimationClip& clip, float from, float to);
    void reset();

    Handle<AnimatorController> controlledBy;
    std::vector<std::int32_t> integers;
    std::vector<bool> triggers;
    std::vector<Layer> layers;
    std::vector<Due> due;
    std::uint32_t entries = 0;

    bool isBound = false;
    Moved moved;
    std::vector<std::vector<Moved::Places>> places;  ///< by layer and state
    Moved::Pose shown;                               ///< what was written last; empty before that
};

}  // namespace engine
