#pragma once

#include "engine/core/Handle.h"

#include <cstdint>
#include <string>

namespace engine {

class SceneObject;

/// Simple shapes, for which makePrimitiveObject() creates an object with a mesh, a white material and a
/// collider.
enum class PrimitiveShape : std::int32_t {
    plane,    ///< 10 x 10 along x and z, visible from above
    quad,     ///< 1 x 1 along x and y, visible if one looks along z
    cube,     ///< 1 x 1 x 1
    cylinder  ///< upright, 1 wide and 2 high
};

SceneObject& makePrimitiveObject(PrimitiveShape shape, std::string name,
                                 Handle<SceneObject> parent = nullptr);

}  // namespace engine
