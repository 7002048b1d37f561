#include "engine/animation/Animator.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {

/// In one step; more of them happen only after a long halt, and silently.
constexpr int mostRounds = 100;

std::size_t find(const std::vector<std::string>& names, std::string_view name) {
    return static_cast<std::size_t>(std::ranges::find(names, name) - names.begin());
}

float lengthOf(const AnimatorController::State& state) {
    return state.clip ? state.clip->length : 1;
}

}  // namespace

void Animator::controller(const Handle<AnimatorController>& controller) {
    if (controlledBy == controller && controller) return;
    controlledBy = controller;
    isBound = false;
    moved.clear();
    reset();
}

std::size_t Animator::parameterCount() const {
    return controlledBy ? controlledBy->parameters.size() + controlledBy->triggers.size() : 0;
}

std::int32_t Animator::integer(std::string_view parameter) const {
    const std::size_t place = controlledBy ? find(controlledBy->parameters, parameter) : 0;
    return place < integers.size() ? integers[place] : 0;
}

void Animator::integer(std::string_view parameter, std::int32_t value) {
    const std::size_t place = controlledBy ? find(controlledBy->parameters, parameter) : 0;
    if (place >= integers.size() || integers[place] == value) return;
    integers[place] = value;
    for (Layer& layer : layers) layer.isAsked = true;
}

void Animator::trigger(std::string_view trigger) {
    const std::size_t place = controlledBy ? find(controlledBy->triggers, trigger) : 0;
    if (place < triggers.size()) triggers[place] = true;
}

void Animator::reset() {
    layers.clear();
    due.clear();
    shown.clear();
    integers.assign(controlledBy ? controlledBy->parameters.size() : 0, 0);
    triggers.assign(controlledBy ? controlledBy->triggers.size() : 0, false);
    if (!controlledBy) return;
    for (const AnimatorController::Layer& layer : controlledBy->layers)
        layers.push_back({.state = layer.start, .entry = ++entries});
}

void Animator::restart() {
    reset();
    if (isBound) moved.findMissing(object());
}

void Animator::onDisabled() {
    // Switched off by itself it keeps its state; hidden with its object it doesn't.
    if (enabled() && !keepsState) restart();
}

bool Animator::prepare() {
    if (!controlledBy) return false;
    if (isBound) return true;
    isBound = true;
    places.clear();
    for (const AnimatorController::Layer& layer : controlledBy->layers) {
        std::vector<Moved::Places>& ofLayer = places.emplace_back();
        for (const State& state : layer.states)
            ofLayer.push_back(state.clip ? moved.add(object(), *state.clip) : Moved::Places());
    }
    return true;
}

const AnimatorController::Way* Animator::openWay(std::size_t layer, bool atEnd) const {
    const Layer& playing = layers[layer];
    for (const Way& way : controlledBy->layers[layer].ways) {
        if (way.atEnd != atEnd || (way.from && *way.from != playing.state)) continue;
        if (way.trigger ? !triggers[*way.trigger] : !atEnd && !playing.isAsked) continue;
        if (!std::ranges::all_of(way.conditions, [this](const Way::Condition& condition) {
                return (integers[condition.parameter] == condition.value) == condition.equals;
            }))
            continue;
        if (way.to != playing.state) return &way;
        // It is where the numbers want it. A trigger waits for a way that leads elsewhere.
        if (!way.trigger && !atEnd) return nullptr;
    }
    return nullptr;
}

void Animator::takeWays(std::size_t layer, bool atEnd) {
    const Way* way = openWay(layer, atEnd);
    // Ways may lead on at once, but not in circles.
    for (std::size_t steps = controlledBy->layers[layer].states.size(); way && steps > 0; --steps) {
        if (way->trigger) triggers[*way->trigger] = false;
        const bool isAsked = layers[layer].isAsked;
        enter(layer, way->to, way->blend);
        layers[layer].isAsked = isAsked;
        way = openWay(layer, false);
        if (!way) layers[layer].isAsked = false;
    }
}

void Animator::enter(std::size_t layer, std::size_t state, float blend) {
    Layer& playing = layers[layer];
    const float left = playing.hasEnded ? playing.left : 0;
    playing = {.state = state, .entry = ++entries, .left = left};
    if (blend <= 0 || shown.empty()) return;
    playing.from = shown;
    playing.blend = blend;
}

void Animator::play(std::string_view state, std::int32_t layer, float time) {
    if (!controlledBy || !std::isfinite(time)) return;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        if (layer >= 0 && static_cast<std::size_t>(layer) != i) continue;
        const auto found = controlledBy->layers[i].find(state);
        if (!found) continue;
        enter(i, *found, 0);
        const State& entered = controlledBy->layers[i].states[*found];
        const float plays = std::clamp(time, 0.0f, entered.loops ? 1e6f : 1.0f);
        Layer& playing = layers[i];
        playing.rounds = entered.loops ? static_cast<std::int32_t>(plays) : 0;
        playing.time = (plays - static_cast<float>(playing.rounds)) * lengthOf(entered);
        playing.hasEnded = !entered.loops && plays == 1;
        return;
    }
}

Animator::Progress Animator::progress() {
    if (!controlledBy || layers.empty()) return {};
    takeWays(0, false);
    const Layer& playing = layers[0];
    const State& state = controlledBy->layers[0].states[playing.state];
    return {static_cast<float>(playing.rounds) + playing.time / lengthOf(state), state.path};
}

void Animator::advance(float seconds) {
    pose(seconds);
    tell();
}

void Animator::pass(std::size_t layer, float seconds) {
    Layer& playing = layers[layer];
    const State& state = controlledBy->layers[layer].states[playing.state];
    if (!playing.hasEnded) seconds += std::exchange(playing.left, 0.0f);
    if (seconds <= 0) return;
    if (!playing.from.empty() && (playing.blended += seconds) >= playing.blend) playing.from.clear();
    if (playing.hasEnded || !state.clip || state.speed <= 0) return;

    const AnimationClip& clip = *state.clip;
    float left = seconds * state.speed;
    for (int rounds = 0; playing.time + left >= clip.length; ++rounds) {
        listEvents(layer, clip, playing.time, clip.length);
        left -= clip.length - playing.time;
        if (!state.loops || openWay(layer, true)) {
            playing.time = clip.length;
            playing.hasEnded = true;
            playing.left = left / state.speed;
            return;
        }
        playing.time = 0;
        ++playing.rounds;
        if (rounds == mostRounds) left = std::fmod(left, clip.length);
    }
    listEvents(layer, clip, playing.time, playing.time + left);
    playing.time += left;
}

void Animator::listEvents(std::size_t layer, const AnimationClip& clip, float from, float to) {
    std::vector<std::string> functions;
    clip.listEvents(from, to, functions);
    for (std::string& function : functions) due.push_back({layer, layers[layer].entry, std::move(function)});
}

void Animator::pose(float seconds) {
    if (!prepare()) return;
    due.clear();
    for (std::size_t i = 0; i < layers.size(); ++i) {
        takeWays(i, false);
        pass(i, std::isfinite(seconds * speed) ? seconds * speed : 0);
    }

    Moved::Pose& pose = shown;
    pose = moved.rest();
    for (std::size_t i = 0; i < layers.size(); ++i) {
        const Layer& playing = layers[i];
        const State& state = controlledBy->layers[i].states[playing.state];
        const Moved::Places& parts = places[i][playing.state];
        if (state.clip) Moved::sample(*state.clip, parts, playing.time, pose);
        if (playing.from.empty()) continue;
        const float share = playing.blended / playing.blend;
        if (i == 0)
            for (std::size_t k = 0; k < pose.size(); ++k) Moved::blend(playing.from[k], share, pose[k]);
        else
            for (const std::uint32_t k : parts) Moved::blend(playing.from[k], share, pose[k]);
    }
    moved.write(pose);
}

void Animator::tell() {
    // Whoever is called may write parameters, give it another controller or destroy everything.
    for (const Due& event : std::exchange(due, {})) {
        if (!isLive() || !controlledBy) return;
        if (event.layer < layers.size() && layers[event.layer].entry == event.entry &&
            !openWay(event.layer, false))
            callBeside(event.function);
    }
    if (!isLive() || !controlledBy) return;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        const std::uint32_t entry = layers[i].entry;
        if (!layers[i].hasEnded) continue;
        if (!openWay(i, false)) takeWays(i, true);
        if (layers[i].entry != entry) continue;
        // Somebody closed the way in the meantime.
        if (controlledBy->layers[i].states[layers[i].state].loops) {
            layers[i].hasEnded = false;
            layers[i].time = 0;
            ++layers[i].rounds;
        }
        layers[i].left = 0;
    }
}

}  // namespace engine
