#pragma once

#include "engine/math/Bounds.h"

#include <optional>

namespace engine {

class SceneObject;

/// What holds all widgets on an object and below it, in its own space, hidden ones too. None without any.
std::optional<Bounds> boundsOfWidgets(const SceneObject& object);

}  // namespace engine
