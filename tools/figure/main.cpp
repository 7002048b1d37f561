#include "engine/animation/AnimationClip.h"
#include "engine/app/Files.h"
#include "engine/core/Json.h"
#include "engine/math/Matrix.h"
#include "tools/figure/Figure.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <limits>
#include <memory>
#include <numbers>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Builds a hero or monster of the sample game from its description: a mesh with bones, its animation clips,
// the controller that chooses among these, and a template that contains everything, ready to be packed.
// Figure.h explains the description.

namespace {

using engine::Json;
using engine::Vector3;

Json toJsonList(std::initializer_list<float> numbers) {
    Json list{Json::List()};
    // Rounds positions to a tenth of a millimetre.
    for (const float number : numbers) list.add(std::round(number * 1e4f) / 1e4f);
    return list;
}
Json toJsonList(const Vector3& vector) {
    return toJsonList({vector.x, vector.y, vector.z});
}

/// The mesh of all limbs. Each piece of a limb, from one ring to the next, has points of its own, so that its
/// colour doesn't mix with that of the next piece.
class BodyMesh {
public:
    explicit BodyMesh(const Figure& figure) {
        for (const BodyPart& bodyPart : figure.bodyParts) addBodyPart(bodyPart);
    }

    Json toJson(const Figure& figure) const {
        Json bones{Json::List()};
        for (std::size_t i = 0; i < figure.bones.size(); ++i) {
            Json bone{Json::Members()};
            bone.set("position", toJsonList(figure.restingPosition(i)));
            bones.add(std::move(bone));
        }
        Json mesh{Json::Members()};
        mesh.set("points", points);
        mesh.set("colours", colours);
        mesh.set("triangles", triangles);
        mesh.set("bones", std::move(bones));
        mesh.set("weights", weights);
        return mesh;
    }

    /// The height of the mesh's lowest point in a pose, without the parts that may sink into the ground. Each
    /// transform is relative to the parent bone.
    float lowestPointHeight(const Figure& figure, const std::vector<engine::Matrix>& boneTransforms) const {
        std::vector<engine::Matrix> modelTransforms;
        std::vector<engine::Matrix> skinningMatrices;  // from the resting position to the new one
        for (std::size_t i = 0; i < figure.bones.size(); ++i) {
            const auto parent = figure.bones[i].parent;
            modelTransforms.push_back(parent ? modelTransforms[*parent] * boneTransforms[i]
                                             : boneTransforms[i]);
            skinningMatrices.push_back(modelTransforms[i] *
                                       engine::composeMatrix(-figure.restingPosition(i), {}, {1, 1, 1}));
        }
        float lowest = std::numeric_limits<float>::max();
        for (std::size_t i = 0; i < pointPositions.size(); ++i)
            if (!figure.bones[pointBones[i].first].maySinkIntoGround)
                lowest = std::min(
                    lowest,
                    (engine::transformPoint(skinningMatrices[pointBones[i].first], pointPositions[i]).y +
                     engine::transformPoint(skinningMatrices[pointBones[i].second], pointPositions[i]).y) /
                        2);
        return pointPositions.empty() ? 0 : lowest;
    }

private:
    void addBodyPart(const BodyPart& bodyPart) {
        const std::vector<Ring>& rings = bodyPart.rings;
        for (std::size_t i = 0; i + 1 < rings.size(); ++i) {
            const Vector3 centre = (rings[i].centre + rings[i + 1].centre) * 0.5f;
            const int nearRingStart = addRing(bodyPart, i, rings[i].colour),
                      farRingStart = addRing(bodyPart, i + 1, rings[i].colour);
            for (int side = 0; side < bodyPart.sideCount; ++side) {
                const int next = (side + 1) % bodyPart.sideCount;
                addTriangle(nearRingStart + side, farRingStart + side, farRingStart + next, centre);
                addTriangle(nearRingStart + side, farRingStart + next, nearRingStart + next, centre);
            }
        }
        closeEnd(bodyPart, 0, 1);
        closeEnd(bodyPart, rings.size() - 1, rings.size() - 2);
    }

    void closeEnd(const BodyPart& bodyPart, std::size_t ringIndex, std::size_t neighbourIndex) {
        const engine::Colour colour = bodyPart.rings[std::min(ringIndex, neighbourIndex)].colour;
        const int ringStart = addRing(bodyPart, ringIndex, colour);
        for (int side = 1; side + 1 < bodyPart.sideCount; ++side)
            addTriangle(ringStart, ringStart + side, ringStart + side + 1,
                        bodyPart.rings[neighbourIndex].centre);
    }

    /// Adds the points of a ring, which lies across the direction of the limb. Returns the index of the first
    /// point.
    int addRing(const BodyPart& bodyPart, std::size_t ringIndex, const engine::Colour& colour) {
        const std::vector<Ring>& rings = bodyPart.rings;
        const Ring& ring = rings[ringIndex];
        const Vector3 limbDirection =
            engine::normalized(rings[std::min(ringIndex + 1, rings.size() - 1)].centre -
                               rings[ringIndex ? ringIndex - 1 : 0].centre);
        const Vector3 right = std::abs(limbDirection.x) > 0.9f ? Vector3(0, 0, 1) : Vector3(1, 0, 0);
        const Vector3 widthAxis = engine::normalized(right - limbDirection * glm::dot(right, limbDirection));
        const Vector3 depthAxis = glm::cross(widthAxis, limbDirection);
        const int ringStart = static_cast<int>(pointPositions.size());
        for (int side = 0; side < bodyPart.sideCount; ++side) {
            // With an even number of sides, a side is in front. With an odd number, an edge is in front if
            // the limb leads up, and behind if it leads down.
            const float angle = 2 * std::numbers::pi_v<float> *
                                (static_cast<float>(side) + (bodyPart.sideCount % 2 ? 0.0f : 0.5f)) /
                                static_cast<float>(bodyPart.sideCount);
            // With four sides, the ring's width and depth are measured between the sides, not between the
            // corners.
            const float sizeFactor = bodyPart.sideCount == 4 ? std::numbers::sqrt2_v<float> : 1;
            const Vector3 point = ring.centre + widthAxis * (std::sin(angle) * ring.width * sizeFactor) +
                                  depthAxis * (std::cos(angle) * ring.depth * sizeFactor);
            pointPositions.push_back(point);
            pointBones.emplace_back(ring.bone, ring.secondBone);
            points.add(toJsonList(point));
            colours.add(toJsonList({colour.r, colour.g, colour.b}));
            weights.add(ring.bone == ring.secondBone
                            ? toJsonList({static_cast<float>(ring.bone), 1})
                            : toJsonList({static_cast<float>(ring.bone), 0.5f,
                                          static_cast<float>(ring.secondBone), 0.5f}));
        }
        return ringStart;
    }

    /// Adds a triangle whose front faces away from `innerPoint`.
    void addTriangle(int a, int b, int c, const Vector3& innerPoint) {
        const Vector3 normal =
            glm::cross(pointPositions[b] - pointPositions[a], pointPositions[c] - pointPositions[a]);
        if (glm::dot(normal, pointPositions[a] - innerPoint) < 0) std::swap(b, c);
        for (const int corner : {a, b, c}) triangles.add(corner);
    }

    std::vector<Vector3> pointPositions;
    std::vector<std::pair<std::size_t, std::size_t>> pointBones;  ///< the bones that move each point
    Json points{Json::List()};
    Json colours{Json::List()};
    Json triangles{Json::List()};
    Json weights{Json::List()};
};

std::string bonePath(const Figure& figure, std::size_t bone) {
    const Bone& currentBone = figure.bones[bone];
    return currentBone.parent ? bonePath(figure, *currentBone.parent) + "/" + currentBone.name
                              : currentBone.name;
}

Pose::BonePose bonePoseOf(const Pose& pose, std::size_t bone) {
    const auto found = pose.bonePoses.find(bone);
    return found == pose.bonePoses.end() ? Pose::BonePose() : found->second;
}

/// How far the figure must be moved up to touch the ground in a pose.
float verticalOffsetToGround(const Figure& figure, const BodyMesh& body, const Pose& pose) {
    if (pose.isInAir) return 0;
    std::vector<engine::Matrix> boneTransforms;
    for (std::size_t bone = 0; bone < figure.bones.size(); ++bone) {
        const Pose::BonePose bonePose = bonePoseOf(pose, bone);
        boneTransforms.push_back(engine::composeMatrix(figure.bones[bone].position + bonePose.offset,
                                                       engine::Rotation::fromEuler(bonePose.degrees),
                                                       {1, 1, 1}));
    }
    return -body.lowestPointHeight(figure, boneTransforms);
}

Json makeKeyframe(float time, const Vector3& value) {
    Json key{Json::List()};
    key.add(time).add(toJsonList(value));
    return key;
}

/// Computes where the bones of a figure are at any time of a clip, exactly as the engine does.
class ClipPlayback {
public:
    ClipPlayback(const Figure& figure, const Json& clip)
        : figure(figure), clip(engine::AnimationClip::read({name, clip.write(), emptyResolver})) {
        const auto& animatedObjects = static_cast<const engine::AnimationClip&>(*this->clip).animatedObjects;
        for (std::size_t bone = 0; bone < figure.bones.size(); ++bone) {
            const auto found =
                std::ranges::find(animatedObjects, bonePath(figure, bone), &AnimatedObject::path);
            animatedBones.push_back(found == animatedObjects.end() ? nullptr : &*found);
        }
    }

    Vector3 positionOf(std::size_t bone, float time) const {
        const AnimatedObject* animatedBone = animatedBones[bone];
        return animatedBone && !animatedBone->position.empty() ? animatedBone->position.valueAt(time)
                                                               : figure.bones[bone].position;
    }
    std::vector<engine::Matrix> boneTransforms(float time) const {
        std::vector<engine::Matrix> transforms;
        for (std::size_t bone = 0; bone < figure.bones.size(); ++bone) {
            engine::Rotation rotation;
            if (const AnimatedObject* animatedBone = animatedBones[bone];
                animatedBone && !animatedBone->rotation.empty()) {
                const engine::Vector4 quaternion = animatedBone->rotation.valueAt(time);
                rotation =
                    engine::Rotation{quaternion.x, quaternion.y, quaternion.z, quaternion.w}.normalized();
            }
            transforms.push_back(engine::composeMatrix(positionOf(bone, time), rotation, {1, 1, 1}));
        }
        return transforms;
    }

private:
    using AnimatedObject = engine::AnimationClip::AnimatedObject;
    struct EmptyResolver final : engine::ReferenceResolver {
        engine::Tracked* find(std::string_view, Filter) const override { return nullptr; }
    };

    const Figure& figure;
    const std::string name = "figure";
    const EmptyResolver emptyResolver;
    const std::unique_ptr<engine::Asset> clip;
    std::vector<const AnimatedObject*> animatedBones;  ///< null for a bone that doesn't move
};

/// The positions of the first bone, which moves all others. Between two poses on the ground, the figure stays
/// on the ground. When it jumps or lands, it doesn't sink into the ground.
Json rootBonePositionsOnGround(const Figure& figure, const BodyMesh& body, const Action& action,
                               const ClipPlayback& playback) {
    constexpr float sampleInterval = 0.05f;  // between two positions
    Json positionKeys{Json::List()};
    for (std::size_t i = 0; i < action.keyframes.size(); ++i) {
        const Action::Keyframe& keyframe = action.keyframes[i];
        const Action::Keyframe& nextKeyframe = action.keyframes[std::min(i + 1, action.keyframes.size() - 1)];
        const float duration = nextKeyframe.time - keyframe.time;
        const int sampleCount = std::max(static_cast<int>(std::ceil(duration / sampleInterval)), 1);
        for (int sample = 0; sample < sampleCount; ++sample) {
            const float time =
                keyframe.time + duration * static_cast<float>(sample) / static_cast<float>(sampleCount);
            const float height = body.lowestPointHeight(figure, playback.boneTransforms(time));
            Vector3 position = playback.positionOf(0, time);
            if (height < 0 || !(keyframe.pose.isInAir || nextKeyframe.pose.isInAir)) position.y -= height;
            positionKeys.add(makeKeyframe(time, position));
        }
    }
    return positionKeys;
}

Json makeAnimationClip(const Figure& figure, const BodyMesh& body, const Action& action) {
    Json objects{Json::Members()};
    for (std::size_t bone = 0; bone < figure.bones.size(); ++bone) {
        Json rotationKeys{Json::List()}, positionKeys{Json::List()};
        bool isRotated = false, isMoved = false;
        for (const Action::Keyframe& keyframe : action.keyframes) {
            Pose::BonePose bonePose = bonePoseOf(keyframe.pose, bone);
            if (bone == 0) bonePose.offset.y += verticalOffsetToGround(figure, body, keyframe.pose);
            isRotated = isRotated || bonePose.degrees != Vector3();
            isMoved = isMoved || bonePose.offset != Vector3();
            rotationKeys.add(makeKeyframe(keyframe.time, bonePose.degrees));
            positionKeys.add(makeKeyframe(keyframe.time, figure.bones[bone].position + bonePose.offset));
        }
        if (!isRotated && !isMoved && bone > 0) continue;
        Json tracks{Json::Members()};
        if (isRotated) tracks.set("rotation", std::move(rotationKeys));
        if (isMoved || bone == 0) tracks.set("position", std::move(positionKeys));
        objects.set(bonePath(figure, bone), std::move(tracks));
    }
    const float length = action.keyframes.back().time;
    Json events{Json::List()};
    const auto addEvent = [&events](float time, const std::string& function) {
        Json event{Json::List()};
        event.add(time).add(function);
        events.add(std::move(event));
    };
    for (const Action::Keyframe& keyframe : action.keyframes)
        if (!keyframe.event.empty()) addEvent(keyframe.time, keyframe.event);
    // The game counts these events to know how often an action has been played.
    addEvent(length, "OnExitAnimation");

    Json clip{Json::Members()};
    clip.set("length", length).set("objects", objects).set("events", std::move(events));
    Json rootTracks = objects[bonePath(figure, 0)];
    rootTracks.set("position", rootBonePositionsOnGround(figure, body, action, ClipPlayback(figure, clip)));
    clip.set("objects", objects.set(bonePath(figure, 0), std::move(rootTracks)));
    return clip;
}

Json makeAnimatorController(const Figure& figure, const std::string& name) {
    Json states{Json::Members()}, transitions{Json::List()};
    const std::string& firstAction = figure.actions.front().name;
    for (const Action& action : figure.actions) {
        Json state{Json::Members()};
        state.set("clip", name + "_" + action.name).set("loops", action.end == Action::End::loops);
        states.set(action.name, std::move(state));

        Json condition{Json::Members()}, transition{Json::Members()};
        condition.set("action", action.number);
        transition.set("to", action.name).set("if", std::move(condition)).set("blend", 0.12f);
        transitions.add(std::move(transition));
        if (action.end != Action::End::returnsToFirstAction || action.name == firstAction) continue;
        Json returnTransition{Json::Members()};
        returnTransition.set("from", action.name)
            .set("to", firstAction)
            .set("atEnd", true)
            .set("blend", 0.2f);
        transitions.add(std::move(returnTransition));
    }
    Json layer{Json::Members()}, layers{Json::List()}, parameters{Json::List()}, controller{Json::Members()};
    layer.set("name", "Base Layer").set("default", firstAction).set("states", std::move(states));
    layer.set("ways", std::move(transitions));
    layers.add(std::move(layer));
    parameters.add("action");
    controller.set("parameters", std::move(parameters)).set("layers", std::move(layers));
    return controller;
}

Json makeColliderComponents(const BoneCollider& collider) {
    Json colliderComponent{Json::Members()}, components{Json::List()};
    colliderComponent.set("class", "FlexilCollider").set("m_Center", toJsonList(collider.position));
    colliderComponent.set("m_Radius", collider.radius).set("m_Height", collider.height);
    components.add(std::move(colliderComponent));
    return components;
}

/// The component that lets bones swing, with the shapes that they can't enter.
Json makeSwingingBonesComponent(const Figure& figure, const std::string& name) {
    Json colliders{Json::List()}, chains{Json::List()}, manager{Json::Members()};
    for (std::size_t i = 0; i < figure.bones.size(); ++i)
        if (figure.bones[i].collider) colliders.add(name + "/" + bonePath(figure, i));
    for (const SwingingBone& swingingBone : figure.swingingBones) {
        Json chain{Json::Members()};
        chain.set("name", "Bone:" + figure.bones[swingingBone.bone].name);
        chain.set("m_Root", name + "/" + bonePath(figure, swingingBone.bone));
        chain.set("m_Damping", 0.12f).set("m_Elasticity", swingingBone.elasticity);
        chain.set("m_Stiffness", swingingBone.stiffness)
            .set("m_Inert", 0.6f)
            .set("m_Radius", swingingBone.radius);
        // The gravity of the earth, for steps of 1/60 s.
        chain.set("m_EndLength", 1)
            .set("m_Gravity", toJsonList({0, -0.0027f, 0}))
            .set("m_Colliders", colliders);
        chains.add(std::move(chain));
    }
    return manager.set("class", "DynamicManager").set("bones", std::move(chains));
}

Json makeFigureTemplate(const Figure& figure, const std::string& name) {
    std::vector<Json> objects;
    Json bones{Json::List()};
    for (std::size_t i = 0; i < figure.bones.size(); ++i) {
        Json object{Json::Members()};
        object.set("name", figure.bones[i].name).set("position", toJsonList(figure.bones[i].position));
        object.set("children", Json(Json::List()));
        if (const auto& collider = figure.bones[i].collider)
            object.set("components", makeColliderComponents(*collider));
        objects.push_back(std::move(object));
        bones.add(name + "/" + bonePath(figure, i));
    }
    Json rootChildren{Json::List()};
    // Each bone comes after its parent in the list. So this loop goes backward: an object has all its
    // children before it is added to its own parent.
    for (std::size_t i = objects.size(); i-- > 0;) {
        const auto parent = figure.bones[i].parent;
        if (!parent) {
            rootChildren.add(std::move(objects[i]));
            continue;
        }
        Json children = objects[*parent]["children"];
        children.add(std::move(objects[i]));
        objects[*parent].set("children", std::move(children));
    }

    Json materials{Json::List()}, skin{Json::Members()}, body{Json::Members()}, animator{Json::Members()};
    materials.add(name);
    skin.set("class", "SkinnedMeshRenderer").set("mesh", name).set("materials", std::move(materials));
    skin.set("bones", std::move(bones));
    Json bodyComponents{Json::List()}, rootComponents{Json::List()}, figureTemplate{Json::Members()};
    bodyComponents.add(std::move(skin));
    body.set("name", "body").set("components", std::move(bodyComponents));
    rootChildren.add(std::move(body));
    if (figure.isTwoDimensional) {
        Json states{Json::List()};
        for (const Action& action : figure.actions) {
            Json state{Json::Members()};
            state.set("clip", name + "_" + action.name).set("loops", action.end == Action::End::loops);
            states.add(std::move(state));
        }
        animator.set("class", "FlatFigure").set("states", std::move(states));
    } else {
        animator.set("class", "Animator").set("controller", name);
    }
    if (!figure.actions.empty()) rootComponents.add(std::move(animator));
    if (!figure.swingingBones.empty()) rootComponents.add(makeSwingingBonesComponent(figure, name));
    figureTemplate.set("name", name)
        .set("components", std::move(rootComponents))
        .set("children", std::move(rootChildren));
    return figureTemplate;
}

void writeFigureFiles(const std::string& file, const std::string& folder) {
    const Figure figure = Figure::read(file);
    const std::string name = std::filesystem::path(file).stem();
    const auto write = [&](const std::string& ending, const Json& json) {
        engine::files::write(folder + "/" + name + ending, json.write());
    };
    const BodyMesh body(figure);
    write(".mesh.json", body.toJson(figure));
    write(".template.json", makeFigureTemplate(figure, name));
    Json material{Json::Members()}, values{Json::Members()};
    material.set("shader", "XE/Character/CharacterMain");
    // A flat figure shows its own colours, without any light or shadow.
    if (figure.isTwoDimensional) material.set("values", values.set("_Glow", 1));
    write(".material.json", material);
    if (figure.actions.empty()) return;
    if (!figure.isTwoDimensional) write(".controller.json", makeAnimatorController(figure, name));
    for (const Action& action : figure.actions)
        write("_" + action.name + ".animation.json", makeAnimationClip(figure, body, action));
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs(
            "usage: buildfigure FIGURE FOLDER\n"
            "Builds the hero or monster that the text file FIGURE describes, and writes its mesh,\n"
            "animations and template into FOLDER, ready to be packed.\n",
            stderr);
        return 2;
    }
    try {
        writeFigureFiles(arguments[1], arguments[2]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "buildfigure: %s\n", error.what());
        return 1;
    }
}
