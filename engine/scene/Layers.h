#pragma once

#include <cstdint>
#include <string_view>

namespace engine {

/// Each object is on one of 32 layers. Cameras, lights and rays choose layers by bit masks.
namespace layer {

inline constexpr int standard = 0;
inline constexpr int pooledModels = 1;
inline constexpr int skillEffect = 2;
inline constexpr int ui3D = 4;
inline constexpr int ui = 5;
inline constexpr int ground = 8;
inline constexpr int actor = 9;  ///< actors and buildings
inline constexpr int uiModel = 10;
inline constexpr int animationSequence = 11;

inline constexpr int count = 32;

/// The layer with this name in content and scripts, like "Default" or "UI"; -1 if there is none.
int named(std::string_view name);

constexpr std::uint32_t bit(int layer) {
    return std::uint32_t{1} << layer;
}

template <class... Layers>
constexpr std::uint32_t mask(Layers... layers) {
    return (bit(layers) | ...);
}

}  // namespace layer
}  // namespace engine
