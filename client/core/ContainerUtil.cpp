#include "client/core/ContainerUtil.h"

#include "engine/scene/Scenes.h"

namespace client {

using engine::Handle;
using engine::SceneObject;
using engine::Transform;

Handle<SceneObject> ContainerUtil::getConainer(const std::string& name) {
    Handle<SceneObject>& cachedObject = dic[name];
    if (!cachedObject) cachedObject = engine::Scenes::getInstance().find(name);
    return cachedObject;
}

Handle<SceneObject> ContainerUtil::getConainerTran(const std::string& name, const Transform& ancestor) {
    if (const auto cachedEntry = dic.find(name); cachedEntry != dic.end() && cachedEntry->second)
        return cachedEntry->second;
    const Handle<SceneObject> found = ancestor.object().find(name);
    if (found) dic[name] = found;
    return found;
}

Handle<Transform> ContainerUtil::findBoneTransform(const Transform& parent, const std::string& boneName,
                                                   const std::string& ignoreStr) {
    const SceneObject& object = parent.object();
    if (!ignoreStr.empty() && object.name().find(ignoreStr) != std::string::npos) return nullptr;
    if (const auto child = object.find(boneName)) return child->transform();
    for (const SceneObject& child : object.children())
        if (const auto found = findBoneTransform(child.transform(), boneName, ignoreStr)) return found;
    return nullptr;
}

std::string ContainerUtil::genName(const SceneObject& object, const std::string& stopName) {
    std::string path = object.name();
    for (auto ancestor = object.parent(); ancestor && ancestor->name() != stopName;
         ancestor = ancestor->parent())
        path = ancestor->name() + "/" + path;
    return path;
}

}  // namespace client
