#include "client/core/ContainerUtil.h"

#include "engine/scene/Scenes.h"

namespace client {

using engine::Handle;
using engine::SceneObject;
using engine::Transform;

Handle<SceneObject> ContainerUtil::getConainer(const std::string& name) {
    Handle<SceneObject>& known = dic[name];
    if (!known) known = engine::Scenes::getInstance().find(name);
    return known;
}

Handle<SceneObject> ContainerUtil::getConainerTran(const std::string& name, const Transform& trans) {
    if (const auto known = dic.find(name); known != dic.end() && known->second) return known->second;
    const Handle<SceneObject> found = trans.object().find(name);
    if (found) dic[name] = found;
    return found;
}

Handle<Transform> ContainerUtil::findBoneTransform(const Transform& parent, const std::string& bone,
                                                   const std::string& ignoreStr) {
    const SceneObject& object = parent.object();
    if (!ignoreStr.empty() && object.name().find(ignoreStr) != std::string::npos) return nullptr;
    if (const auto child = object.find(bone)) return child->transform();
    for (const SceneObject& child : object.children())
        if (const auto found = findBoneTransform(child.transform(), bone, ignoreStr)) return found;
    return nullptr;
}

std::string ContainerUtil::genName(const SceneObject& go, const std::string& stopName) {
    std::string path = go.name();
    for (auto above = go.parent(); above && above->name() != stopName; above = above->parent())
        path = above->name() + "/" + path;
    return path;
}

}  // namespace client
