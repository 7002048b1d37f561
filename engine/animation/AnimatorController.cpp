#include "engine/animation/AnimatorController.h"

#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace engine {
namespace {

std::int32_t hashPath(std::string_view layer, std::string_view state) {
    std::uint32_t hash = 2166136261u;
    for (const std::string_view text : {layer, std::string_view("."), state})
        for (const char letter : text) hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619u;
    return static_cast<std::int32_t>(hash);
}

/// Returns the index of a name in a list. If it is missing, throws an error with `what`, like "state".
std::size_t indexOf(const std::vector<std::string>& names, const std::string& name, std::string_view what) {
    const auto found = std::ranges::find(names, name);
    if (found == names.end()) throw FormatError(fmt::format("there is no {} \"{}\"", what, name));
    return static_cast<std::size_t>(found - names.begin());
}

std::vector<std::string> readTexts(const Json& json) {
    std::vector<std::string> texts;
    for (const Json& text : json.list()) texts.push_back(text.toText());
    return texts;
}

class AnimatorControllerReader {
public:
    AnimatorControllerReader(const std::string& name, const ContentValue& content)
        : name(name),
          content(content),
          parameters(readTexts(content.json()["parameters"])),
          triggers(readTexts(content.json()["triggers"])) {}

    std::unique_ptr<Asset> read() {
        std::vector<AnimatorController::Layer> layers;
        for (const Json& layer : content.json()["layers"].list()) layers.push_back(readLayer(layer));
        if (layers.empty()) throw FormatError("it has no layers");
        return std::make_unique<AnimatorController>(name, std::move(parameters), std::move(triggers),
                                                    std::move(layers));
    }

private:
    AnimatorController::Layer readLayer(const Json& json) {
        AnimatorController::Layer layer;
        layer.name = json["name"].toText();
        std::vector<std::string> stateNames;
        for (const auto& [state, settings] : json["states"].members()) {
            layer.states.push_back(readState(layer.name, state, settings));
            stateNames.push_back(state);
        }
        if (stateNames.empty()) throw FormatError(fmt::format("layer \"{}\" has no states", layer.name));
        if (json.has("default")) layer.defaultState = indexOf(stateNames, json["default"].toText(), "state");
        for (const Json& transition : json["ways"].list()) {
            try {
                layer.transitions.push_back(readTransition(stateNames, transition));
            } catch (const Error& error) {
                log::error("controller '{}': a way is left out: {}", name, error.what());
            }
        }
        return layer;
    }

    AnimatorController::State readState(const std::string& layer, const std::string& state,
                                        const Json& json) {
        AnimatorController::State parsedState;
        parsedState.name = state;
        parsedState.pathHash = hashPath(layer, state);
        if (json.has("clip")) {
            Tracked* clip = content.withJson(json["clip"]).referencedObject([](Tracked& found) {
                return dynamic_cast<AnimationClip*>(&found) != nullptr;
            });
            if (!clip) log::error("controller '{}': there is no animation {}", name, json["clip"].toText());
            parsedState.clip = dynamic_cast<AnimationClip*>(clip);
        }
        parsedState.loops = json["loops"].toBoolean(false);
        if (json.has("speed")) parsedState.speed = json["speed"].toFloat();
        return parsedState;
    }

    AnimatorController::Transition readTransition(const std::vector<std::string>& stateNames,
                                                  const Json& json) {
        AnimatorController::Transition transition;
        if (json.has("from")) transition.fromState = indexOf(stateNames, json["from"].toText(), "state");
        transition.toState = indexOf(stateNames, json["to"].toText(), "state");
        for (const auto& [key, equals] : {std::pair("if", true), std::pair("unless", false)})
            for (const auto& [parameter, value] : json[key].members())
                transition.conditions.push_back(
                    {indexOf(parameters, parameter, "parameter"), value.toInt32(), equals});
        if (json.has("trigger")) transition.trigger = indexOf(triggers, json["trigger"].toText(), "trigger");
        transition.waitsForClipEnd = json["atEnd"].toBoolean(false);
        if (json.has("blend")) transition.blendSeconds = std::clamp(json["blend"].toFloat(), 0.0f, 60.0f);
        if (transition.conditions.empty() && !transition.trigger && !transition.waitsForClipEnd)
            throw FormatError(
                fmt::format("the way to \"{}\" needs \"if\", \"unless\", \"trigger\" or \"atEnd\"",
                            stateNames[transition.toState]));
        return transition;
    }

    const std::string& name;
    const ContentValue& content;
    std::vector<std::string> parameters;
    std::vector<std::string> triggers;
};

}  // namespace

std::optional<std::size_t> AnimatorController::Layer::findState(std::string_view state) const {
    // Callers may write the layer's name before the state's name: "Base Layer.walk".
    if (state.size() > name.size() && state.starts_with(name) && state[name.size()] == '.')
        state.remove_prefix(name.size() + 1);
    const auto found = std::ranges::find(states, state, &State::name);
    if (found == states.end()) return std::nullopt;
    return static_cast<std::size_t>(found - states.begin());
}

AnimatorController::AnimatorController(std::string name, std::vector<std::string> parameters,
                                       std::vector<std::string> triggers, std::vector<Layer> layers)
    : Asset(std::move(name)),
      parameters(std::move(parameters)),
      triggers(std::move(triggers)),
      layers(std::move(layers)) {}

std::unique_ptr<Asset> AnimatorController::read(AssetKind::Source source) {
    const Json json = Json::read(source.bytes);
    return AnimatorControllerReader(source.name, ContentValue(json, source.references)).read();
}

}  // namespace engine
