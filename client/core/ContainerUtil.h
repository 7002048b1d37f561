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

/// Finds the objects that everybody needs by name, like the UI root and the cameras, once, and remembers
/// them. Main thread only.
class ContainerUtil : public engine::Permanent {
public:
    /// Anywhere, by name or path; none when there is no live one.
    static engine::Handle<engine::SceneObject> getConainer(const std::string& name);
    /// Below `trans`, unless either function already knows an object by that name.
    static engine::Handle<engine::SceneObject> getConainerTran(const std::string& name,
                                                               const engine::Transform& trans);
    static void clearAll() { dic.clear(); }

    /// The first descendant of that name: a child before anything deeper, then child by child. What lies in
    /// an object whose name contains `ignoreStr` doesn't count.
    static engine::Handle<engine::Transform> findBoneTransform(const engine::Transform& parent,
                                                               const std::string& bone,
                                                               const std::string& ignoreStr = "");

    /// The path from the object below `stopName`, or from the top, down to this one: "body/arm/hand".
    static std::string genName(const engine::SceneObject& go, const std::string& stopName);

private:
    static inline std::unordered_map<std::string, engine::Handle<engine::SceneObject>> dic;
};

}  // namespace client
