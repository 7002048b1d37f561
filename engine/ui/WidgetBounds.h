#pragma once

#include "engine/math/Bounds.h"
#include "engine/scene/SceneObject.h"

#include <optional>

namespace engine {

/// What holds all widgets on an object and below it, in its own space. None without any.
std::optional<Bounds> boundsOfWidgets(const SceneObject& object, Take take = Take::hiddenToo);

}  // namespace engine
