#include "engine/scene/Layers.h"

#include <utility>

namespace engine::layer {

int named(std::string_view name) {
    static constexpr std::pair<std::string_view, int> names[] = {
        {"Default", standard}, {"SkillEffect", skillEffect},
        {"3DUI", ui3D},        {"UI", ui},
        {"guang", ground},     {"Actor", actor},
        {"UIModel", uiModel},  {"AnimationCalculus", animationSequence},
    };
    for (const auto& [knownName, number] : names)
        if (knownName == name) return number;
    return -1;
}

}  // namespace engine::layer
