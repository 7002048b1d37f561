#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Vector.h"

#include <cstddef>
#include <map>
#include <optional>
#include <string>
#include <vector>

/// An oval around a point, mostly of one bone. Two rings are the ends of a piece of the body.
struct Ring {
    std::size_t bone = 0;
    std::size_t otherBone = 0;  ///< another bone that moves it by half, as skin at a joint
    engine::Vector3 centre;     ///< in the model
    float width = 0;
    float depth = 0;
    engine::Colour colour;  ///< from here to the next ring
};

/// A row of rings, closed at both ends.
struct Limb {
    int sides = 6;
    std::vector<Ring> rings;
};

/// A shape that hair stays out of: a ball around a point of a bone, or two of them with all between.
struct Solid {
    engine::Vector3 place;
    float radius = 0;
    float height = 0;  ///< with both ends
};

struct Bone {
    std::string name;
    std::optional<std::size_t> above;
    engine::Vector3 place;  ///< as seen from the one above
    bool isLoose = false;   ///< a cape or a weapon: the figure never stands on it
    std::optional<Solid> solid{};
};

/// A bone that swings with all below it, like a plait. Elasticity and stiffness are from 0 to 1.
struct Swing {
    std::size_t bone = 0;
    float elasticity = 0;  ///< how strongly it returns to the pose
    float stiffness = 0;   ///< how little it may leave the pose
    float radius = 0;      ///< in metres: how far it stays away from what is solid
};

/// How some bones are turned and moved, away from how they rest.
struct Pose {
    struct Turn {
        engine::Vector3 degrees;
        engine::Vector3 offset;
    };
    std::map<std::size_t, Turn> turns;
    bool isInAir = false;  ///< otherwise the figure is moved up or down until it touches the ground
};

struct Action {
    struct Moment {
        float time = 0;
        std::string poseName;
        Pose pose;
        std::string event;
    };
    int number = 0;
    std::string name;
    enum class End { loops, stands, stays } end = End::stands;
    std::vector<Moment> moments;
};

/// A hero or monster: bones, a body around them, and what it can do.
///
/// A figure is written as a text. Lines that are indented belong to the one before. Places are in metres: x
/// to the figure's right, y up, z forward. A name that ends with "*" stands for the right side and, mirrored,
/// for the left; a pose may name one side alone, and turns it as if it were the right one.
///
///     include human.txt                    reads that file first
///     colour skin E0A878
///     bone   arm* chest 0.2 0.1 0          hangs on the chest
///     bone   cape chest 0 0.2 -0.1 loose   the figure never stands on this one
///     move   head 0 0.05 0                 a bone that is there already
///     swing  cape 0.05 0.2 0.03            follows by itself: elasticity, stiffness, radius
///     solid  chest 0 0.1 0  0.15 0.4       and stays out of this: place, radius, height
///     limb   6 skin                        a body part with six sides
///         arm*        0  0    0  0.06 0.06         bone, place, half the width and depth
///         arm*+fore*  0 -0.2  0  0.05 0.05 cloth   at a joint; from here on in another colour
///     ball   6 eye  head 0.1 0.1 0.2  0.03 0.04 0.02
///     pose   aim from ready
///         armr  -90 0 0                    turned about x, y and z
///         hips    0 10 0  0 -0.05 0        and moved; after that the whole figure is set on the ground,
///     pose   fly air                       but not in the air
///     action 2 attack stay                 its number; "loop" goes on for ever, "stay" keeps its last pose
///         0    ready
///         0.3  aim      OnAttack           and sends this event
///     flat                                 for windows, which show it from behind; needs no controller
struct Figure {
    std::vector<Bone> bones;
    std::vector<Limb> limbs;
    std::vector<Action> actions;
    std::vector<Swing> swings;
    bool isFlat = false;

    static Figure read(const std::string& file);

    /// The place of a bone at rest, in the model.
    engine::Vector3 placeOf(std::size_t bone) const;
};
