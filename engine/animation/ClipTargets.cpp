#include "engine/animation/ClipTargets.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <utility>

namespace engine {
namespace {

Vector4 toVector4(const Rotation& rotation) {
    return {rotation.x, rotation.y, rotation.z, rotation.w};
}

}  // namespace

void ClipTargets::findObject(SceneObject& root, std::size_t objectIndex) {
    Object& object = objects[objectIndex];
    const Handle<SceneObject> found = object.path.empty() ? Handle(root) : root.find(object.path);
    if (!found) return;
    const Transform& transform = found->transform();
    object.transform = found->transform();
    object.camera = found->get<Camera>();
    const ObjectPose currentPose{transform.localPosition(), toVector4(transform.localRotation()),
                                 transform.localScale(), object.camera ? object.camera->fieldOfView : 60,
                                 found->shown() ? 1.0f : 0.0f};
    const auto earlierObject =
        std::ranges::find(earlierMovedObjects, object.transform, &MovedObject::transform);
    restPose[objectIndex] =
        earlierObject != earlierMovedObjects.end() && earlierObject->lastPose == currentPose
            ? earlierObject->restPose
            : currentPose;
}

std::vector<ClipTargets::MovedObject> ClipTargets::listMovedObjects(const Pose& lastPose) const {
    if (objects.empty()) return earlierMovedObjects;
    std::vector<MovedObject> movedObjects;
    for (std::size_t i = 0; i < std::min(objects.size(), lastPose.size()); ++i)
        if (objects[i].transform) movedObjects.push_back({objects[i].transform, lastPose[i], restPose[i]});
    return movedObjects;
}

void ClipTargets::clear(std::vector<MovedObject> earlierObjects) {
    earlierMovedObjects = std::move(earlierObjects);
    objects.clear();
    restPose.clear();
}

ClipTargets::ObjectIndices ClipTargets::addClip(SceneObject& root, const AnimationClip& clip) {
    ObjectIndices objectIndices;
    objectIndices.reserve(clip.animatedObjects.size());
    for (const AnimationClip::AnimatedObject& animatedObject : clip.animatedObjects) {
        const auto objectIndex = static_cast<std::size_t>(
            std::ranges::find(objects, animatedObject.path, &Object::path) - objects.begin());
        if (objectIndex == objects.size()) {
            objects.push_back({animatedObject.path, {}, {}, 0});
            restPose.emplace_back();
            findObject(root, objectIndex);
        }
        objects[objectIndex].changedValues |= (animatedObject.position.empty() ? 0 : position) |
                                              (animatedObject.rotation.empty() ? 0 : rotation) |
                                              (animatedObject.scale.empty() ? 0 : scale) |
                                              (animatedObject.fieldOfView.empty() ? 0 : fieldOfView) |
                                              (animatedObject.shown.empty() ? 0 : shown);
        objectIndices.push_back(static_cast<std::uint32_t>(objectIndex));
    }
    return objectIndices;
}

void ClipTargets::findMissingObjects(SceneObject& root) {
    for (std::size_t i = 0; i < objects.size(); ++i)
        if (!objects[i].transform) findObject(root, i);
}

void ClipTargets::sample(const AnimationClip& clip, const ObjectIndices& objectIndices, float time,
                         Pose& pose) {
    for (std::size_t i = 0; i < objectIndices.size(); ++i) {
        const AnimationClip::AnimatedObject& animatedObject = clip.animatedObjects[i];
        ObjectPose& objectPose = pose[objectIndices[i]];
        if (!animatedObject.position.empty()) objectPose.position = animatedObject.position.valueAt(time);
        if (!animatedObject.rotation.empty()) objectPose.rotation = animatedObject.rotation.valueAt(time);
        if (!animatedObject.scale.empty()) objectPose.scale = animatedObject.scale.valueAt(time);
        if (!animatedObject.fieldOfView.empty())
            objectPose.fieldOfView = animatedObject.fieldOfView.valueAt(time);
        if (!animatedObject.shown.empty()) objectPose.shown = animatedObject.shown.valueAt(time);
    }
}

void ClipTargets::blend(const ObjectPose& from, float weight, ObjectPose& to) {
    to.position = glm::mix(from.position, to.position, weight);
    const Vector4 nearerRotation = glm::dot(from.rotation, to.rotation) < 0 ? -from.rotation : from.rotation;
    to.rotation = glm::mix(nearerRotation, to.rotation, weight);
    to.scale = glm::mix(from.scale, to.scale, weight);
    to.fieldOfView = glm::mix(from.fieldOfView, to.fieldOfView, weight);
}

void ClipTargets::applyPose(const Pose& pose) const {
    bool changesVisibility = false;
    // Clips usually list parents first, so this loop goes backwards: a changed transform marks all transforms
    // below it as outdated, but stops at those that are marked already. So each is marked only once.
    for (std::size_t i = objects.size(); i-- > 0;) {
        const Object& object = objects[i];
        Transform* transform = object.transform.get();
        if (!transform) continue;
        const ObjectPose& objectPose = pose[i];
        // Unchanged values aren't written, or all objects below would calculate their world position again.
        const Rotation targetRotation{objectPose.rotation.x, objectPose.rotation.y, objectPose.rotation.z,
                                      objectPose.rotation.w};
        if (object.changedValues & position && transform->localPosition() != objectPose.position)
            transform->localPosition(objectPose.position);
        if (object.changedValues & rotation && transform->localRotation() != targetRotation)
            transform->localRotation(targetRotation);
        if (object.changedValues & scale && transform->localScale() != objectPose.scale)
            transform->localScale(objectPose.scale);
        if (object.changedValues & fieldOfView && object.camera)
            object.camera->fieldOfView = objectPose.fieldOfView;
        changesVisibility = changesVisibility || object.changedValues & shown;
    }
    if (!changesVisibility) return;

    std::vector<std::pair<Handle<Transform>, bool>> shownStates;
    for (std::size_t i = 0; i < objects.size(); ++i)
        if (objects[i].changedValues & shown)
            shownStates.emplace_back(objects[i].transform, pose[i].shown >= 0.5f);
    for (const auto& [transform, isShown] : shownStates)
        if (transform && transform->object().shown() != isShown) transform->object().shown(isShown);
}

}  // namespace engine
