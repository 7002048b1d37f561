#pragma once

#include "engine/math/Bounds.h"
#include "engine/scene/SceneObject.h"

#include <optional>

namespace engine {

/// The box around all widgets on an object and its descendants, in the object's space. Empty without widgets.
std::optional<Bounds> boundsOfWidgets(const SceneObject& object,
                                      SearchScope scope = SearchScope::liveAndHidden);

}  // namespace engine
