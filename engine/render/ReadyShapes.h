#pragma once

#include "engine/core/Handle.h"

#include <cstdint>
#include <string>

namespace engine {

class SceneObject;

/// Objects that come with a mesh, a white material and a collider.
enum class ReadyShape : std::int32_t {
    plane,    ///< 10 x 10 in x and z, seen from above
    quad,     ///< 1 x 1 in x and y, seen along z
    cube,     ///< 1 x 1 x 1
    cylinder  ///< upright, 1 wide and 2 high
};

SceneObject& makeObject(ReadyShape shape, std::string name, Handle<SceneObject> parent = nullptr);

}  // namespace engine
