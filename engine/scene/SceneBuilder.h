#pragma once

#include "engine/core/ContentValue.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <vector>

namespace engine {

/// Builds trees of objects outside all scenes, so that no component runs before its tree is complete. Include
/// this header only from engine/scene.
class SceneBuilder {
public:
    static std::unique_ptr<SceneObject> copy(const SceneObject& original);

    /// Builds the objects that are described in a list of a content file.
    static std::vector<std::unique_ptr<SceneObject>> build(const std::vector<Json>& objects,
                                                           const ReferenceResolver& assets);

    static std::unique_ptr<SceneObject> makeEmptyObject();
    static void addChild(SceneObject& parent, std::unique_ptr<SceneObject> child);
};

}  // namespace engine
