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
    /// Searches all scenes, by name or path. A hidden object is only found if an earlier call has found it.
    static engine::Handle<engine::SceneObject> getConainer(const std::string& name);
    /// Looks first among the objects that earlier calls of this function or of getConainer() have found, then
    /// among the children of `ancestor`. An object further below needs a path, like "arm/hand".
    static engine::Handle<engine::SceneObject> getConainerTran(const std::string& name,
                                                               const engine::Transform& ancestor);
    static void clearAll() { dic.clear(); }

    /// Finds a descendant of `parent` by its name: first among the children, then below each child in turn.
    /// Nothing below an object whose name contains `ignoreStr` is found.
    static engine::Handle<engine::Transform> findBoneTransform(const engine::Transform& parent,
                                                               const std::string& boneName,
                                                               const std::string& ignoreStr = "");

    /// The path of `object`, like "body/arm/hand". It begins below the ancestor with the name
    /// `stopName`, or with the topmost ancestor if none has this name.
    static std::string genName(const engine::SceneObject& object, const std::string& stopName);

private:
    static inline std::unordered_map<std::string, engine::Handle<engine::SceneObject>> dic;
};

}  // namespace client
