#pragma once

#include "engine/animation/AnimationClip.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Defines which clip an Animator plays. A controller has states, and transitions between them that start
/// when code sets a parameter or a trigger, or when a clip ends. README.md shows an example of such a file.
class AnimatorController final : public Asset {
public:
    struct State {
        std::string name;
        std::int32_t pathHash = 0;  ///< a hash of "layer.state", the same in every run
        Handle<AnimationClip> clip;
        bool loops = false;
        float speed = 1;
    };
    struct Transition {
        std::optional<std::size_t> fromState;  ///< if empty, from any state
        std::size_t toState = 0;
        // The parameter must have this value or, if `equals` is false, any other. A transition can only start
        // when all its conditions are true.
        struct Condition {
            std::size_t parameter;
            std::int32_t value;
            bool equals;
        };
        std::vector<Condition> conditions;
        std::optional<std::size_t> trigger;
        bool waitsForClipEnd = false;
        float blendSeconds = 0;
    };
    struct Layer {
        std::string name;
        std::size_t defaultState = 0;         ///< index in `states`
        std::vector<State> states;            ///< at least one
        std::vector<Transition> transitions;  ///< if several can start, the first one is used

        std::optional<std::size_t> findState(std::string_view state) const;
    };

    AnimatorController(std::string name, std::vector<std::string> parameters,
                       std::vector<std::string> triggers, std::vector<Layer> layers);
    static std::unique_ptr<Asset> read(AssetKind::Source source);

    const std::vector<std::string> parameters;  ///< only names; each parameter is an integer, and 0 at first
    const std::vector<std::string> triggers;
    /// A later layer overrides an earlier one.
    const std::vector<Layer> layers;
};

}  // namespace engine
