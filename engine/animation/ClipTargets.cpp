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

void ClipTargets::find(SceneObject& root, std::size_t place) {
    Object& object = objects[place];
    const Handle<SceneObject> found = object.path.empty() ? Handle(root) : root.find(object.path);
    if (!found) return;
    const Transform& transform = found->transform();
    object.transform = found->transform();
    object.camera = found->get<Camera>();
    const ObjectPose now{transform.localPosition(), toVector4(transform.localRotation()),
                         transform.localScale(), object.camera ? object.camera->fieldOfView : 60,
                         found->shown() ? 1.0f : 0.0f};
    const auto before = std::ranges::find(left, object.transform, &Left::transform);
    restPose[place] = before != left.end() && before->last == now ? before->rest : now;
}

std::vector<ClipTargets::Left> ClipTargets::leave(const Pose& last) const {
    if (objects.empty()) return left;
    std::vector<Left> all;
    for (std::size_t i = 0; i < std::min(objects.size(), last.size()); ++i)
        if (objects[i].transform) all.push_back({objects[i].transform, last[i], restPose[i]});
    return all;
}

void ClipTargets::clear(std::vector<Left> earlier) {
    left = std::move(earlier);
    objects.clear();
    restPose.clear();
}

ClipTargets::Places ClipTargets::add(SceneObject& root, const AnimationClip& clip) {
    Places places;
    places.reserve(clip.parts.size());
    for (const AnimationClip::Part& part : clip.parts) {
        const auto place =
            static_cast<std::size_t>(std::ranges::find(objects, part.path, &Object::path) - objects.begin());
        if (place == objects.size()) {
            objects.push_back({part.path, {}, {}, 0});
            restPose.emplace_back();
            find(root, place);
        }
        objects[place].moves |= (part.position.empty() ? 0 : position) |
                                (part.rotation.empty() ? 0 : rotation) | (part.scale.empty() ? 0 : scale) |
                                (part.fieldOfView.empty() ? 0 : fieldOfView) |
                                (part.shown.empty() ? 0 : shown);
        places.push_back(static_cast<std::uint32_t>(place));
    }
    return places;
}

void ClipTargets::findMissingObjects(SceneObject& root) {
    for (std::size_t i = 0; i < objects.size(); ++i)
        if (!objects[i].transform) find(root, i);
}

void ClipTargets::sample(const AnimationClip& clip, const Places& places, float time, Pose& pose) {
    for (std::size_t i = 0; i < places.size(); ++i) {
        const AnimationClip::Part& part = clip.parts[i];
        ObjectPose& objectPose = pose[places[i]];
        if (!part.position.empty()) objectPose.position = part.position.at(time);
        if (!part.rotation.empty()) objectPose.rotation = part.rotation.at(time);
        if (!part.scale.empty()) objectPose.scale = part.scale.at(time);
        if (!part.fieldOfView.empty()) objectPose.fieldOfView = part.fieldOfView.at(time);
        if (!part.shown.empty()) objectPose.shown = part.shown.at(time);
    }
}

void ClipTargets::blend(const ObjectPose& from, float share, ObjectPose& to) {
    to.position = glm::mix(from.position, to.position, share);
    const Vector4 turn = glm::dot(from.rotation, to.rotation) < 0 ? -from.rotation : from.rotation;
    to.rotation = glm::mix(turn, to.rotation, share);
    to.scale = glm::mix(from.scale, to.scale, share);
    to.fieldOfView = glm::mix(from.fieldOfView, to.fieldOfView, share);
}

void ClipTargets::write(const Pose& pose) const {
    bool switches = false;
    // Children are written first: a changed transform marks all transforms below it as outdated, but stops at
    // those that are marked already. So each is marked only once.
    for (std::size_t i = objects.size(); i-- > 0;) {
        const Object& object = objects[i];
        Transform* transform = object.transform.get();
        if (!transform) continue;
        const ObjectPose& objectPose = pose[i];
        // Unchanged values aren't written, or all objects below would calculate their world position again.
        const Rotation turn{objectPose.rotation.x, objectPose.rotation.y, objectPose.rotation.z,
                            objectPose.rotation.w};
        if (object.moves & position && transform->localPosition() != objectPose.position)
            transform->localPosition(objectPose.position);
        if (object.moves & rotation && transform->localRotation() != turn) transform->localRotation(turn);
        if (object.moves & scale && transform->localScale() != objectPose.scale)
            transform->localScale(objectPose.scale);
        if (object.moves & fieldOfView && object.camera) object.camera->fieldOfView = objectPose.fieldOfView;
        switches = switches || object.moves & shown;
    }
    if (!switches) return;

    std::vector<std::pair<Handle<Transform>, bool>> changed;
    for (std::size_t i = 0; i < objects.size(); ++i)
        if (objects[i].moves & shown) changed.emplace_back(objects[i].transform, pose[i].shown >= 0.5f);
    for (const auto& [transform, isShown] : changed)
        if (transform && transform->object().shown() != isShown) transform->object().shown(isShown);
}

}  // namespace engine
