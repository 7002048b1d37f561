#include "engine/scene/ObjectNames.h"

#include "engine/scene/Scenes.h"

#include <utility>

namespace engine {

ObjectNames& ObjectNames::getInstance() {
    static ObjectNames& instance = *new ObjectNames;
    return instance;
}

void ObjectNames::add(SceneObject& object) {
    SceneObject*& newest = newestByName[object.ownName];
    object.nextWithSameName = std::exchange(newest, &object);
    if (object.nextWithSameName) object.nextWithSameName->previousWithSameName = &object;
    object.isInNameIndex = true;
}

void ObjectNames::remove(SceneObject& object) {
    if (!std::exchange(object.isInNameIndex, false)) return;
    SceneObject* next = std::exchange(object.nextWithSameName, nullptr);
    SceneObject* previous = std::exchange(object.previousWithSameName, nullptr);
    if (next) next->previousWithSameName = previous;
    if (previous)
        previous->nextWithSameName = next;
    else if (next)
        newestByName[object.ownName] = next;
    else
        newestByName.erase(object.ownName);
}

SceneObject* ObjectNames::find(std::string_view nameOrPath) const {
    const std::size_t slash = nameOrPath.rfind('/');
    // Without a slash, this looks up the whole text, because npos + 1 is 0.
    const auto entry = newestByName.find(nameOrPath.substr(slash + 1));
    if (entry == newestByName.end()) return nullptr;

    // True if `path` leads to `parent`. Compares the names from the end of the path upwards.
    const auto isAtPath = [](const SceneObject* parent, std::string_view path) {
        for (; parent; parent = parent->ownParent) {
            const std::size_t slash = path.rfind('/');
            if (path.substr(slash + 1) != parent->ownName) return false;
            if (slash == std::string_view::npos) return true;
            path = path.substr(0, slash);
        }
        return false;
    };
    SceneObject* firstMatch = nullptr;
    for (SceneObject* object = entry->second; object; object = object->nextWithSameName) {
        if (!object->isActive || (firstMatch && !object->isBefore(*firstMatch))) continue;
        if (slash == std::string_view::npos || isAtPath(object->ownParent, nameOrPath.substr(0, slash)))
            firstMatch = object;
    }
    return firstMatch;
}

}  // namespace engine
