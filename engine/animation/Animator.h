#pragma once

#include "engine/animation/Animated.h"
#include "engine/animation/AnimatorController.h"
#include "engine/animation/Moved.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

/// Plays the clips of its controller on its object and on what lies below. Code writes parameters, mostly
/// "action"; the controller knows which state that means. What is written counts with the next pose, in the
/// same frame if it comes from an update.
///
/// When its object is hidden, it goes back to the beginning, and starts afresh when shown. Switched off by
/// itself it keeps everything, also what its clips have still to tell.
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

    /// Moves on by itself: with 0 seconds, what was written counts now. What happens in that time is told in
    /// the next frame's animation, like all else.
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

    /// For copies of a model in the middle of an action.
    std::vector<Moved::Left> left() const { return moved.leave(shown); }
    void left(std::vector<Moved::Left> earlier);

protected:
    void onDisabled() override;
    void pose(float seconds) override;
    void tell() override;

private:
    using State = AnimatorController::State;
    using Way = AnimatorController::Way;

    struct Layer {
        std::size_t state = 0;
        std::uint32_t entry = 0;    ///< grows with each state that is entered
        float time = 0;             ///< in its clip
        std::int32_t rounds = 0;    ///< that are over
        std::vector<bool> asked{};  ///< the parameters that somebody wrote, and no way has used yet
        bool hasEnded = false;      ///< its clip; the way that this opens, if any, is still to come
        float left = 0;             ///< seconds of the frame after the end, for the state to which it leads

        Moved::Pose from{};        ///< from which it goes over
        Moved::Places goesOver{};  ///< what this state or the one before moves
        float blend = 0;           ///< seconds in all
        float blended = 0;
    };
    struct Due {
        std::size_t layer;
        std::uint32_t entry;
        std::string function;
    };

    /// False without a controller.
    bool prepare();
    /// What was written leads on, or what the end of a clip opens. Comes before anything is told or asked.
    void takeWays(std::size_t layer, bool atEnd = false);
    const Way* openWay(std::size_t layer, bool atEnd) const;
    void enter(std::size_t layer, std::size_t state, float blend);
    /// False when nothing has moved by that.
    bool pass(std::size_t layer, float seconds);
    void listEvents(std::size_t layer, const AnimationClip& clip, float from, float to);
    void reset();

    Handle<AnimatorController> controlledBy;
    std::vector<std::int32_t> integers;
    std::vector<bool> triggers;
    std::vector<Layer> layers;
    std::vector<Due> due;  ///< still to be told, the oldest first
    std::uint32_t entries = 0;

    bool isBound = false;
    Moved moved;
    std::vector<std::vector<Moved::Places>> places;  ///< by layer and state
    Moved::Pose shown;                               ///< what was written last
    std::uint32_t shownEntry = 0;                    ///< the latest one in it; 0 after a new beginning
};

}  // namespace engine
