#pragma once

#include "engine/animation/AnimationPlayer.h"
#include "engine/animation/AnimatorController.h"
#include "engine/animation/ClipTargets.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

/// Plays the clips of its AnimatorController on its object and on the objects below it. Code sets parameters,
/// mostly "action", and the controller defines which state each value starts. A new value takes effect with
/// the next pose: in the same frame if onUpdate() sets it.
///
/// When the object is hidden, the animator is reset, and starts again when the object is shown. When only
/// this component is disabled, it keeps its state and the clip events that it hasn't handled yet.
class Animator final : public AnimationPlayer {
public:
    /// Without a controller, all objects keep their last pose.
    const Handle<AnimatorController>& controller() const { return ownController; }
    void controller(const Handle<AnimatorController>& controller);

    /// At 0 the animation stands still, but its pose is still written in each frame.
    float speed = 1;
    bool keepsState = false;  ///< if true, the animator isn't reset when its object is hidden

    /// The number of parameters and triggers; 0 without a controller. A parameter that the controller doesn't
    /// have is always 0, and setting it does nothing.
    std::size_t parameterCount() const;
    std::int32_t integerParameter(std::string_view parameter) const;
    void integerParameter(std::string_view parameter, std::int32_t value);
    /// Sets a trigger. It stays set until a transition of the controller uses it or the animator is reset.
    void trigger(std::string_view trigger);

    /// Advances the animation at once, in addition to its regular update in each frame. With 0 seconds, only
    /// new values of parameters take effect. Clip events are handled in the next regular update.
    void advance(float seconds);
    /// Jumps to a state of this layer; with -1, of the first layer that has such a state. A `normalizedTime`
    /// of 0 is the start of the state's clip, and 1 its end. Events before that time are skipped.
    void play(std::string_view state, std::int32_t layer = -1, float normalizedTime = 0);
    /// Starts again in the default state of each layer, with all parameters at 0 and no trigger set.
    void restart();

    /// How far the first layer has played its current state. During a blend, this is the new state. New
    /// values of parameters take effect before progress() returns.
    struct Progress {
        float normalizedTime = 0;   ///< 1 is the end of the clip; each further round of a loop adds 1
        std::int32_t pathHash = 0;  ///< identifies the state, see AnimatorController::State
    };
    Progress progress();

    /// The objects that the clips have moved. When a model is copied, the copy gets this list, too, so that
    /// it can return to the pose without clips, even if the model was copied in the middle of an animation.
    std::vector<ClipTargets::MovedObject> movedObjects() const {
        return clipTargets.listMovedObjects(lastPose);
    }
    void movedObjects(std::vector<ClipTargets::MovedObject> earlierObjects);

protected:
    void onDisabled() override;
    void updatePose(float seconds) override;
    void callEventFunctions() override;

private:
    using State = AnimatorController::State;
    using Transition = AnimatorController::Transition;

    struct Layer {
        std::size_t stateIndex = 0;
        std::uint32_t stateEntryNumber = 0;  ///< a new, higher number for each change of state
        float time = 0;                      ///< position in the clip, in seconds
        std::int32_t finishedRounds = 0;
        /// For each parameter: whether its latest change can still start a transition.
        std::vector<bool> unusedChanges{};
        bool clipHasEnded = false;
        float remainingSeconds = 0;  ///< seconds of this frame that remain after the end of the clip

        ClipTargets::Pose blendStartPose{};  ///< the pose from which a blend starts; empty without a blend
        ClipTargets::ObjectIndices blendedObjects{};  ///< objects that the blended states move
        float blendSeconds = 0;
        float elapsedBlendSeconds = 0;
    };
    struct PendingEvent {
        std::size_t layer;
        std::uint32_t stateEntryNumber;
        std::string function;
    };

    /// Finds the objects that the clips move, if this wasn't done yet. Returns false without a controller.
    bool findClipTargets();
    /// If the conditions of a transition are met, changes the state, and repeats this in the new state. With
    /// `isClipAtEnd`, the first transition must be one that waits for the end of the clip.
    void followTransitions(std::size_t layer, bool isClipAtEnd = false);
    const Transition* findPossibleTransition(std::size_t layer, bool isClipAtEnd) const;
    void enterState(std::size_t layer, std::size_t stateIndex, float blendSeconds);
    /// Advances a layer. Returns false if its pose stays the same.
    bool advanceLayer(std::size_t layer, float seconds);
    void queueEvents(std::size_t layer, const AnimationClip& clip, float from, float to);
    void reset();

    Handle<AnimatorController> ownController;
    std::vector<std::int32_t> parameterValues;
    std::vector<bool> triggers;
    std::vector<Layer> layers;
    std::vector<PendingEvent>
        pendingEvents;                  ///< events whose functions are still to be called, the oldest first
    std::uint32_t stateEntryCount = 0;  ///< number of all changes of state so far

    bool hasSearchedObjects = false;
    ClipTargets clipTargets;
    std::vector<std::vector<ClipTargets::ObjectIndices>>
        objectsByLayerAndState;  ///< the objects of each clip, by layer and state
    ClipTargets::Pose lastPose;
    /// `stateEntryCount` when `lastPose` was last written; 0 if it wasn't written since the last reset
    std::uint32_t stateEntryCountAtLastPose = 0;
};

}  // namespace engine
