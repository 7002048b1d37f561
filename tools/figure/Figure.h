#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Vector.h"

#include <cstddef>
#include <map>
#include <optional>
#include <string>
#include <vector>

/// A ring of points around a limb, which moves with a bone. The surface of the limb connects each ring with
/// the next one.
struct Ring {
    std::size_t bone = 0;
    /// Another bone that moves the ring as much as the first one does, like skin at a joint.
    std::size_t secondBone = 0;
    engine::Vector3 centre;  ///< its position in the model
    float width = 0;
    float depth = 0;
    engine::Colour colour;  ///< of the surface between this ring and the next one
};

/// A row of rings, which is closed at both ends.
struct BodyPart {
    int sideCount = 6;
    std::vector<Ring> rings;
};

/// A shape that swinging hair can't enter: a sphere around a point of a bone, or a capsule.
struct BoneCollider {
    engine::Vector3 position;
    float radius = 0;
    float height = 0;  ///< length of a capsule, including its round ends
};

struct Bone {
    std::string name;
    std::optional<std::size_t> parent;
    engine::Vector3 position;        ///< its position relative to the parent bone
    bool maySinkIntoGround = false;  ///< part of a cape or a weapon, so the figure never stands on it
    std::optional<BoneCollider> collider{};
};

/// A bone that swings by itself, with all bones below it, like a plait. Elasticity and stiffness are from 0
/// to 1.
struct SwingingBone {
    std::size_t bone = 0;
    float elasticity = 0;  ///< how strongly the bone is pulled back to the pose
    float stiffness = 0;   ///< 1 keeps the bone in the pose, with 0 it can turn in any direction
    float radius = 0;      ///< in metres: how far the bone stays away from solid shapes
};

/// How far some bones are turned and moved from their resting positions.
struct Pose {
    struct BonePose {
        engine::Vector3 degrees;
        engine::Vector3 offset;
    };
    std::map<std::size_t, BonePose> bonePoses;
    bool isInAir = false;  ///< if false, the figure is moved up or down until it touches the ground
};

struct Action {
    struct Keyframe {
        float time = 0;
        std::string poseName;
        Pose pose;
        std::string event;
    };
    int number = 0;
    std::string name;
    enum class End { loops, returnsToFirstAction, keepsLastPose } end = End::returnsToFirstAction;
    std::vector<Keyframe> keyframes;
};

/// A hero or monster: its bones, the body around them, and its actions.
///
/// A figure is read from a text. Indented lines belong to the line above them. Positions are in metres: x to
/// the figure's right, y up, z forward. A name that ends with "*" means two bones: the one on the right side
/// and, mirrored, the one on the left side. A pose may also name only one of them. Then the numbers for a
/// left bone are mirrored, too.
///
///     include human.txt                    reads that file first
///     colour skin E0A878
///     bone   arm* chest 0.2 0.1 0          two arms at the bone "chest", and their position there
///     bone   cape chest 0 0.2 -0.1 loose   the figure never stands on this bone
///     move   head 0 0.05 0                 moves a bone that exists already
///     swing  cape 0.05 0.2 0.03            this bone swings: elasticity, stiffness, radius
///     solid  chest 0 0.1 0  0.15 0.4       swinging bones can't enter this: position, radius, height
///     limb   6 skin                        a body part with six sides
///         arm*        0  0    0  0.06 0.06         a ring: bone, position, half the width and depth
///         arm*+fore*  0 -0.2  0  0.05 0.05 cloth   a ring at a joint; another colour begins here
///     ball   6 eye  head 0.1 0.1 0.2  0.03 0.04 0.02   sides, colour, bone, position, half the size
///     pose   aim from ready                begins with the pose "ready"
///         armr  -90 0 0                    turns this bone about x, y and z
///         hips    0 10 0  0 -0.05 0        turns and moves it; then the figure is set on the ground
///     pose   fly air                       this pose isn't set on the ground
///     action 2 attack stay                 number and name; "loop" repeats it, "stay" keeps its last pose
///         0    ready                       the pose at the beginning
///         0.3  aim      OnAttack           the pose after 0.3 seconds, and an event that is sent then
///     flat                                 a flat figure for a window; a smaller z is nearer to the viewer
struct Figure {
    std::vector<Bone> bones;
    std::vector<BodyPart> bodyParts;
    std::vector<Action> actions;
    std::vector<SwingingBone> swingingBones;
    bool isTwoDimensional = false;

    static Figure read(const std::string& file);

    /// The resting position of a bone in the model.
    engine::Vector3 restingPosition(std::size_t bone) const;
};
