#pragma once

#include "engine/core/ContentValue.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <vector>

namespace engine {

/// Builds trees of objects outside all scenes, so that no component runs before its tree is complete. Inside
/// this folder only.
class SceneBuilder {
public:
    static std::unique_ptr<SceneObject> copy(const SceneObject& original);

    /// The objects of a list in content. What is wrong is logged and left out.
    static std::vector<std::unique_ptr<SceneObject>> build(const std::vector<Json>& objects,
                                                           const ContentReferences& assets);

    static std::unique_ptr<SceneObject> makeEmpty();
    static void adopt(SceneObject& parent, std::unique_ptr<SceneObject> child);
};

}  // namespace engine
