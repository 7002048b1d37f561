#pragma once

#include "engine/animation/AnimationClip.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Decides which clip an animator plays. It has states, and ways between them that open when somebody writes
/// a parameter, or when a clip ends. README.md shows how one is written.
class AnimatorController final : public Asset {
public:
    struct State {
        std::string name;
        std::int32_t path = 0;  ///< a number made from "layer.state", the same in every run
        Handle<AnimationClip> clip;
        bool loops = false;
        float speed = 1;
    };
    struct Transition {
        std::optional<std::size_t> from;  ///< none: from any state
        std::size_t to = 0;
        // The way is open when all that it asks for is true.
        struct Condition {
            std::size_t parameter;
            std::int32_t value;
            bool equals;
        };
        std::vector<Condition> conditions;
        std::optional<std::size_t> trigger;
        bool atEnd = false;  ///< open only when the clip ends
        float blend = 0;     ///< seconds
    };
    struct Layer {
        std::string name;
        std::size_t start = 0;
        std::vector<State> states;     ///< at least one
        std::vector<Transition> ways;  ///< the first open one counts

        std::optional<std::size_t> find(std::string_view state) const;
    };

    AnimatorController(std::string name, std::vector<std::string> parameters,
                       std::vector<std::string> triggers, std::vector<Layer> layers);
    static std::unique_ptr<Asset> read(AssetKind::Source source);

    const std::vector<std::string> parameters;  ///< whole numbers, 0 at first
    const std::vector<std::string> triggers;
    const std::vector<Layer> layers;  ///< the last one that changes a value of an object counts
};

}  // namespace engine
