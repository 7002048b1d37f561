#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <string>
#include <unordered_map>

namespace engine {
class SceneObject;
class Transform;
}  // namespace engine

namespace client {

/// Finds scene objects by name, like the UI root and the cameras, and remembers them for the next call. Main
/// thread only.
class ContainerUtil : public engine::Permanent {
public:
    /// Searches all scenes, by name or path. A hidden object is only found if it was found here before.
    static engine::Handle<engine::SceneObject> getConainer(const std::string& name);
    /// Looks first among the objects that these two functions have found before, then below `trans`.
    static engine::Handle<engine::SceneObject> getConainerTran(const std::string& name,
                                                               const engine::Transform& trans);
    static void clearAll() { dic.clear(); }

    /// The first descendant of that name: a child before anything deeper, then child by child. Objects whose
    /// name contains `ignoreStr` aren't searched.
    static engine::Handle<engine::Transform> findBoneTransform(const engine::Transform& parent,
                                                               const std::string& bone,
                                                               const std::string& ignoreStr = "");

    /// The path to `go` from below its ancestor `stopName`, or else from the top: "body/arm/hand".
    static std::string genName(const engine::SceneObject& go, const std::string& stopName);

private:
    static inline std::unordered_map<std::string, engine::Handle<engine::SceneObject>> dic;
};

}  // namespace client
