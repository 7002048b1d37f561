#include "engine/animation/Animator.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {

std::size_t find(const std::vector<std::string>& names, std::string_view name) {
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
    moved.clear(moved.leave(shown));
    reset();
}

void Animator::left(std::vector<ClipTargets::Left> earlier) {
    hasSearchedObjects = false;
    moved.clear(std::move(earlier));
    reset();
}

std::size_t Animator::parameterCount() const {
    return ownController ? ownController->parameters.size() + ownController->triggers.size() : 0;
}

std::int32_t Animator::integer(std::string_view parameter) const {
    const std::size_t place = ownController ? find(ownController->parameters, parameter) : 0;
    return place < integers.size() ? integers[place] : 0;
}

void Animator::integer(std::string_view parameter, std::int32_t value) {
    const std::size_t place = ownController ? find(ownController->parameters, parameter) : 0;
    if (place >= integers.size() || integers[place] == value) return;
    integers[place] = value;
    for (Layer& layer : layers) layer.asked[place] = true;
}

void Animator::trigger(std::string_view trigger) {
    const std::size_t place = ownController ? find(ownController->triggers, trigger) : 0;
    if (place < triggers.size()) triggers[place] = true;
}

void Animator::reset() {
    layers.clear();
    due.clear();
    stateChangesAtLastPose = 0;
    integers.assign(ownController ? ownController->parameters.size() : 0, 0);
    triggers.assign(ownController ? ownController->triggers.size() : 0, false);
    if (!ownController) return;
    for (const AnimatorController::Layer& layer : ownController->layers)
        layers.push_back(
            {.state = layer.start, .entry = ++entries, .asked = std::vector<bool>(integers.size())});
}

void Animator::restart() {
    reset();
    if (hasSearchedObjects) moved.findMissingObjects(object());
}

void Animator::onDisabled() {
    // If the component itself is still enabled(), its object was hidden. Only that resets the animator.
    if (enabled() && !keepsState) restart();
}

bool Animator::prepare() {
    if (!ownController) return false;
    if (hasSearchedObjects) return true;
    hasSearchedObjects = true;
    places.clear();
    for (const AnimatorController::Layer& layer : ownController->layers) {
        std::vector<ClipTargets::Places>& objectsByState = places.emplace_back();
        for (const State& state : layer.states)
            objectsByState.push_back(state.clip ? moved.add(object(), *state.clip) : ClipTargets::Places());
    }
    return true;
}

const AnimatorController::Transition* Animator::findPossibleTransition(std::size_t layer, bool atEnd) const {
    const Layer& playing = layers[layer];
    for (const Transition& way : ownController->layers[layer].ways) {
        // A transition to the current state doesn't start that state again. It is still followed, because
        // followTransitions() then marks the change of its parameters as used. But if it needs a trigger, it
        // is skipped, and the trigger stays set.
        const bool leadsToCurrentState = way.to == playing.state;
        if (way.atEnd != atEnd ||
            (leadsToCurrentState ? atEnd || way.trigger : way.from && *way.from != playing.state))
            continue;
        const auto holds = [this](const Transition::Condition& condition) {
            return (integers[condition.parameter] == condition.value) == condition.equals;
        };
        const auto wasChanged = [&playing](const Transition::Condition& condition) {
            return playing.asked[condition.parameter];
        };
        if (way.trigger ? triggers[*way.trigger] : atEnd || std::ranges::any_of(way.conditions, wasChanged))
            if (std::ranges::all_of(way.conditions, holds)) return &way;
    }
    return nullptr;
}

void Animator::followTransitions(std::size_t layer, bool atEnd) {
    // The number of steps is limited, because transitions can lead in a circle.
    for (std::size_t steps = ownController->layers[layer].states.size(); steps > 0; --steps) {
        const Transition* const way = findPossibleTransition(layer, atEnd);
        if (!way) return;
        if (way->trigger) triggers[*way->trigger] = false;
        for (const Transition::Condition& condition : way->conditions)
            layers[layer].asked[condition.parameter] = false;
        if (way->to != layers[layer].state) {
            const float left = atEnd ? layers[layer].left : 0;
            enter(layer, way->to, way->blend);
            layers[layer].left = left;
        }
        atEnd = false;
    }
}

void Animator::enter(std::size_t layer, std::size_t state, float blend) {
    Layer& playing = layers[layer];
    Layer entered{.state = state, .entry = ++entries, .asked = std::move(playing.asked)};
    if (blend > 0 && stateChangesAtLastPose) {
        entered.from = shown;
        entered.blend = blend;
        // Objects that the old or the new state moves are blended, and so are objects from an unfinished
        // blend. All other objects belong to other layers.
        ClipTargets::Places& parts = entered.blendedObjects;
        if (!playing.from.empty()) parts = std::move(playing.blendedObjects);
        for (const std::size_t moving : {playing.state, state})
            parts.insert(parts.end(), places[layer][moving].begin(), places[layer][moving].end());
        std::ranges::sort(parts);
        parts.erase(std::ranges::unique(parts).begin(), parts.end());
    }
    playing = std::move(entered);
}

void Animator::play(std::string_view state, std::int32_t layer, float time) {
    if (!ownController || !std::isfinite(time)) return;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        if (layer >= 0 && static_cast<std::size_t>(layer) != i) continue;
        const auto found = ownController->layers[i].find(state);
        if (!found) continue;
        enter(i, *found, 0);
        const State& entered = ownController->layers[i].states[*found];
        const float plays = std::clamp(time, 0.0f, entered.loops ? 1e6f : 1.0f);
        Layer& playing = layers[i];
        playing.asked.assign(playing.asked.size(), false);
        // A `time` of 2 means two rounds of the clip: a loop is then at the end of its second round, not at
        // the start of its third.
        playing.rounds = std::max(static_cast<std::int32_t>(std::ceil(plays)) - 1, 0);
        playing.time = (plays - static_cast<float>(playing.rounds)) * lengthOf(entered);
        playing.clipHasEnded = !entered.loops && plays == 1;
        return;
    }
}

Animator::Progress Animator::progress() {
    if (!ownController || layers.empty()) return {};
    followTransitions(0);
    const Layer& playing = layers[0];
    const State& state = ownController->layers[0].states[playing.state];
    return {static_cast<float>(playing.rounds) + playing.time / lengthOf(state), state.path};
}

void Animator::advance(float seconds) {
    pose(seconds);
}

bool Animator::pass(std::size_t layer, float seconds) {
    Layer& playing = layers[layer];
    const State& state = ownController->layers[layer].states[playing.state];
    if (!playing.clipHasEnded) seconds += std::exchange(playing.left, 0.0f);
    if (seconds <= 0) return false;
    const bool isBlending = !playing.from.empty();
    if (isBlending && (playing.blended += seconds) >= playing.blend) playing.from.clear();
    if (playing.clipHasEnded || !state.clip || state.speed <= 0) return isBlending;

    const AnimationClip& clip = *state.clip;
    float left = seconds * state.speed;
    for (int rounds = 0; playing.time + left >= clip.length; ++rounds) {
        // If play() has jumped to the end of a round, the events there are skipped.
        if (playing.time < clip.length) queueEvents(layer, clip, playing.time, clip.length);
        left -= clip.length - playing.time;
        if (!state.loops || findPossibleTransition(layer, true)) {
            playing.time = clip.length;
            playing.clipHasEnded = true;
            playing.left = left / state.speed;
            return true;
        }
        playing.time = 0;
        ++playing.rounds;
        if (rounds == maxLoopsPerFrame) left = std::fmod(left, clip.length);
    }
    queueEvents(layer, clip, playing.time, playing.time + left);
    playing.time += left;
    return true;
}

void Animator::queueEvents(std::size_t layer, const AnimationClip& clip, float from, float to) {
    std::vector<std::string> functions;
    clip.listEvents(from, to, functions);
    for (std::string& function : functions) due.push_back({layer, layers[layer].entry, std::move(function)});
}

void Animator::pose(float seconds) {
    if (!prepare()) return;
    bool isPoseUnchanged = true;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        followTransitions(i);
        const bool moves = pass(i, std::isfinite(seconds * speed) ? seconds * speed : 0);
        isPoseUnchanged = isPoseUnchanged && !moves;
    }
    // If nothing has changed, the same pose is written again: other code may have moved the bones.
    if (std::exchange(stateChangesAtLastPose, entries) == entries && isPoseUnchanged)
        return moved.write(shown);

    ClipTargets::Pose& pose = shown;
    pose = moved.rest();
    for (std::size_t i = 0; i < layers.size(); ++i) {
        const Layer& playing = layers[i];
        const State& state = ownController->layers[i].states[playing.state];
        if (state.clip) ClipTargets::sample(*state.clip, places[i][playing.state], playing.time, pose);
        if (playing.from.empty()) continue;
        const float share = playing.blended / playing.blend;
        for (const std::uint32_t k : playing.blendedObjects)
            ClipTargets::blend(playing.from[k], share, pose[k]);
    }
    moved.write(pose);
}

void Animator::tell() {
    // The functions of the events may set parameters, disable this animator, replace its controller or
    // destroy any object. If the animator is disabled, the remaining events wait until it is enabled again.
    // Events whose state has ended are dropped. Events that a function adds by calling advance() wait for the
    // next frame.
    for (std::size_t count = due.size(); count > 0 && !due.empty() && isLive() && ownController; --count) {
        const PendingEvent event = std::move(due.front());
        due.erase(due.begin());
        followTransitions(event.layer);
        if (layers[event.layer].entry == event.entry) callOnComponents(event.function);
    }
    if (!due.empty() || !isLive() || !ownController) return;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        if (layers[i].clipHasEnded) followTransitions(i);
        if (!layers[i].clipHasEnded) continue;
        const std::uint32_t entry = layers[i].entry;
        followTransitions(i, true);
        if (layers[i].entry != entry) continue;
        if (ownController->layers[i].states[layers[i].state].loops) {
            // When the clip reached its end, the conditions of a transition were met. They aren't met any
            // more, so the clip repeats.
            layers[i].clipHasEnded = false;
            layers[i].time = 0;
            ++layers[i].rounds;
        } else {
            layers[i].left = 0;
        }
    }
}

}  // namespace engine
