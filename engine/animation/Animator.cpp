#include "engine/animation/Animator.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {

std::size_t findNameIndex(const std::vector<std::string>& names, std::string_view name) {
    return static_cast<std::size_t>(std::ranges::find(names, name) - names.begin());
}

float lengthOf(const AnimatorController::State& state) {
    return state.clip ? state.clip->length : 1;
}

}  // namespace

void Animator::controller(const Handle<AnimatorController>& controller) {
    if (ownController == controller && controller) return;
    ownController = controller;
    hasSearchedObjects = false;
    clipTargets.clear(clipTargets.listMovedObjects(lastPose));
    reset();
}

void Animator::movedObjects(std::vector<ClipTargets::MovedObject> earlierObjects) {
    hasSearchedObjects = false;
    clipTargets.clear(std::move(earlierObjects));
    reset();
}

std::size_t Animator::parameterCount() const {
    return ownController ? ownController->parameters.size() + ownController->triggers.size() : 0;
}

std::int32_t Animator::integerParameter(std::string_view parameter) const {
    const std::size_t index = ownController ? findNameIndex(ownController->parameters, parameter) : 0;
    return index < parameterValues.size() ? parameterValues[index] : 0;
}

void Animator::integerParameter(std::string_view parameter, std::int32_t value) {
    const std::size_t index = ownController ? findNameIndex(ownController->parameters, parameter) : 0;
    if (index >= parameterValues.size() || parameterValues[index] == value) return;
    parameterValues[index] = value;
    for (Layer& layer : layers) layer.unusedChanges[index] = true;
}

void Animator::trigger(std::string_view trigger) {
    const std::size_t index = ownController ? findNameIndex(ownController->triggers, trigger) : 0;
    if (index < triggers.size()) triggers[index] = true;
}

void Animator::reset() {
    layers.clear();
    pendingEvents.clear();
    stateEntryCountAtLastPose = 0;
    parameterValues.assign(ownController ? ownController->parameters.size() : 0, 0);
    triggers.assign(ownController ? ownController->triggers.size() : 0, false);
    if (!ownController) return;
    for (const AnimatorController::Layer& layer : ownController->layers)
        layers.push_back({.stateIndex = layer.defaultState,
                          .stateEntryNumber = ++stateEntryCount,
                          .unusedChanges = std::vector<bool>(parameterValues.size())});
}

void Animator::restart() {
    reset();
    if (hasSearchedObjects) clipTargets.findMissingObjects(object());
}

void Animator::onDisabled() {
    // If the component itself is still enabled(), its object was hidden. Only that resets the animator.
    if (enabled() && !keepsState) restart();
}

bool Animator::findClipTargets() {
    if (!ownController) return false;
    if (hasSearchedObjects) return true;
    hasSearchedObjects = true;
    objectsByLayerAndState.clear();
    for (const AnimatorController::Layer& layer : ownController->layers) {
        std::vector<ClipTargets::ObjectIndices>& objectsByState = objectsByLayerAndState.emplace_back();
        for (const State& state : layer.states)
            objectsByState.push_back(state.clip ? clipTargets.addClip(object(), *state.clip)
                                                : ClipTargets::ObjectIndices());
    }
    return true;
}

const AnimatorController::Transition* Animator::findPossibleTransition(std::size_t layer,
                                                                       bool isClipAtEnd) const {
    const Layer& currentLayer = layers[layer];
    for (const Transition& transition : ownController->layers[layer].transitions) {
        // A transition to the current state doesn't start that state again. It is still followed, because
        // followTransitions() then marks the change of its parameters as used. But if it needs a trigger or
        // waits for the end of the clip, it is skipped, and the trigger stays set.
        const bool leadsToCurrentState = transition.toState == currentLayer.stateIndex;
        if (transition.waitsForClipEnd != isClipAtEnd ||
            (leadsToCurrentState ? isClipAtEnd || transition.trigger
                                 : transition.fromState && *transition.fromState != currentLayer.stateIndex))
            continue;
        const auto isMet = [this](const Transition::Condition& condition) {
            return (parameterValues[condition.parameter] == condition.value) == condition.equals;
        };
        const auto wasChanged = [&currentLayer](const Transition::Condition& condition) {
            return currentLayer.unusedChanges[condition.parameter];
        };
        if (transition.trigger ? triggers[*transition.trigger]
                               : isClipAtEnd || std::ranges::any_of(transition.conditions, wasChanged))
            if (std::ranges::all_of(transition.conditions, isMet)) return &transition;
    }
    return nullptr;
}

void Animator::followTransitions(std::size_t layer, bool isClipAtEnd) {
    // The number of steps is limited, because transitions can lead in a circle.
    for (std::size_t steps = ownController->layers[layer].states.size(); steps > 0; --steps) {
        const Transition* const transition = findPossibleTransition(layer, isClipAtEnd);
        if (!transition) return;
        if (transition->trigger) triggers[*transition->trigger] = false;
        for (const Transition::Condition& condition : transition->conditions)
            layers[layer].unusedChanges[condition.parameter] = false;
        if (transition->toState != layers[layer].stateIndex) {
            const float remainingSeconds = isClipAtEnd ? layers[layer].remainingSeconds : 0;
            enterState(layer, transition->toState, transition->blendSeconds);
            layers[layer].remainingSeconds = remainingSeconds;
        }
        isClipAtEnd = false;
    }
}

void Animator::enterState(std::size_t layer, std::size_t stateIndex, float blendSeconds) {
    Layer& currentLayer = layers[layer];
    Layer newLayer{.stateIndex = stateIndex,
                   .stateEntryNumber = ++stateEntryCount,
                   .unusedChanges = std::move(currentLayer.unusedChanges)};
    if (blendSeconds > 0 && stateEntryCountAtLastPose) {
        newLayer.blendStartPose = lastPose;
        newLayer.blendSeconds = blendSeconds;
        // Objects that the old or the new state moves are blended, and so are objects from an unfinished
        // blend. All other objects belong to other layers.
        ClipTargets::ObjectIndices& blendedObjects = newLayer.blendedObjects;
        if (!currentLayer.blendStartPose.empty()) blendedObjects = std::move(currentLayer.blendedObjects);
        for (const std::size_t movingState : {currentLayer.stateIndex, stateIndex})
            blendedObjects.insert(blendedObjects.end(), objectsByLayerAndState[layer][movingState].begin(),
                                  objectsByLayerAndState[layer][movingState].end());
        std::ranges::sort(blendedObjects);
        blendedObjects.erase(std::ranges::unique(blendedObjects).begin(), blendedObjects.end());
    }
    currentLayer = std::move(newLayer);
}

void Animator::play(std::string_view state, std::int32_t layer, float normalizedTime) {
    if (!ownController || !std::isfinite(normalizedTime)) return;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        if (layer >= 0 && static_cast<std::size_t>(layer) != i) continue;
        const auto stateIndex = ownController->layers[i].findState(state);
        if (!stateIndex) continue;
        enterState(i, *stateIndex, 0);
        const State& enteredState = ownController->layers[i].states[*stateIndex];
        const float playedRounds = std::clamp(normalizedTime, 0.0f, enteredState.loops ? 1e6f : 1.0f);
        Layer& currentLayer = layers[i];
        currentLayer.unusedChanges.assign(currentLayer.unusedChanges.size(), false);
        // A `normalizedTime` of 2 means two rounds of the clip: a loop is then at the end of its second
        // round, not at the start of its third.
        currentLayer.finishedRounds = std::max(static_cast<std::int32_t>(std::ceil(playedRounds)) - 1, 0);
        currentLayer.time =
            (playedRounds - static_cast<float>(currentLayer.finishedRounds)) * lengthOf(enteredState);
        currentLayer.clipHasEnded = !enteredState.loops && playedRounds == 1;
        return;
    }
}

Animator::Progress Animator::progress() {
    if (!ownController || layers.empty()) return {};
    followTransitions(0);
    const Layer& currentLayer = layers[0];
    const State& state = ownController->layers[0].states[currentLayer.stateIndex];
    return {static_cast<float>(currentLayer.finishedRounds) + currentLayer.time / lengthOf(state),
            state.pathHash};
}

void Animator::advance(float seconds) {
    updatePose(seconds);
}

bool Animator::advanceLayer(std::size_t layer, float seconds) {
    Layer& currentLayer = layers[layer];
    const State& state = ownController->layers[layer].states[currentLayer.stateIndex];
    if (!currentLayer.clipHasEnded) seconds += std::exchange(currentLayer.remainingSeconds, 0.0f);
    if (seconds <= 0) return false;
    const bool isBlending = !currentLayer.blendStartPose.empty();
    if (isBlending && (currentLayer.elapsedBlendSeconds += seconds) >= currentLayer.blendSeconds)
        currentLayer.blendStartPose.clear();
    if (currentLayer.clipHasEnded || !state.clip || state.speed <= 0) return isBlending;

    const AnimationClip& clip = *state.clip;
    float remainingSeconds = seconds * state.speed;
    for (int rounds = 0; currentLayer.time + remainingSeconds >= clip.length; ++rounds) {
        // If play() has jumped to the end of a round, the events there are skipped.
        if (currentLayer.time < clip.length) queueEvents(layer, clip, currentLayer.time, clip.length);
        remainingSeconds -= clip.length - currentLayer.time;
        if (!state.loops || findPossibleTransition(layer, true)) {
            currentLayer.time = clip.length;
            currentLayer.clipHasEnded = true;
            currentLayer.remainingSeconds = remainingSeconds / state.speed;
            return true;
        }
        currentLayer.time = 0;
        ++currentLayer.finishedRounds;
        if (rounds == maxRoundsPerFrame) remainingSeconds = std::fmod(remainingSeconds, clip.length);
    }
    queueEvents(layer, clip, currentLayer.time, currentLayer.time + remainingSeconds);
    currentLayer.time += remainingSeconds;
    return true;
}

void Animator::queueEvents(std::size_t layer, const AnimationClip& clip, float from, float to) {
    std::vector<std::string> functions;
    clip.listEvents(from, to, functions);
    for (std::string& function : functions)
        pendingEvents.push_back({layer, layers[layer].stateEntryNumber, std::move(function)});
}

void Animator::updatePose(float seconds) {
    if (!findClipTargets()) return;
    bool isPoseUnchanged = true;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        followTransitions(i);
        const bool hasPoseChanged = advanceLayer(i, std::isfinite(seconds * speed) ? seconds * speed : 0);
        isPoseUnchanged = isPoseUnchanged && !hasPoseChanged;
    }
    // If nothing has changed, the same pose is written again: other code may have moved the bones.
    if (std::exchange(stateEntryCountAtLastPose, stateEntryCount) == stateEntryCount && isPoseUnchanged)
        return clipTargets.applyPose(lastPose);

    ClipTargets::Pose& pose = lastPose;
    pose = clipTargets.poseWithoutClips();
    for (std::size_t i = 0; i < layers.size(); ++i) {
        const Layer& currentLayer = layers[i];
        const State& state = ownController->layers[i].states[currentLayer.stateIndex];
        if (state.clip)
            ClipTargets::sample(*state.clip, objectsByLayerAndState[i][currentLayer.stateIndex],
                                currentLayer.time, pose);
        if (currentLayer.blendStartPose.empty()) continue;
        const float blendedFraction = currentLayer.elapsedBlendSeconds / currentLayer.blendSeconds;
        for (const std::uint32_t objectIndex : currentLayer.blendedObjects)
            ClipTargets::blend(currentLayer.blendStartPose[objectIndex], blendedFraction, pose[objectIndex]);
    }
    clipTargets.applyPose(pose);
}

void Animator::callEventFunctions() {
    // The functions of the events may set parameters, disable this animator, replace its controller or
    // destroy any object. If the animator is disabled, the remaining events wait until it is enabled again.
    // Events whose state has ended are dropped. Events that a function adds by calling advance() wait for the
    // next frame.
    for (std::size_t count = pendingEvents.size();
         count > 0 && !pendingEvents.empty() && isLive() && ownController; --count) {
        const PendingEvent event = std::move(pendingEvents.front());
        pendingEvents.erase(pendingEvents.begin());
        followTransitions(event.layer);
        if (layers[event.layer].stateEntryNumber == event.stateEntryNumber) callOnComponents(event.function);
    }
    if (!pendingEvents.empty() || !isLive() || !ownController) return;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        if (layers[i].clipHasEnded) followTransitions(i);
        if (!layers[i].clipHasEnded) continue;
        const std::uint32_t stateEntryNumber = layers[i].stateEntryNumber;
        followTransitions(i, true);
        if (layers[i].stateEntryNumber != stateEntryNumber) continue;
        if (ownController->layers[i].states[layers[i].stateIndex].loops) {
            // When the clip reached its end, the conditions of a transition were met. They aren't met any
            // more, so the clip repeats.
            layers[i].clipHasEnded = false;
            layers[i].time = 0;
            ++layers[i].finishedRounds;
        } else {
            layers[i].remainingSeconds = 0;
        }
    }
}

}  // namespace engine
