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
class Body {
public:
    explicit Body(const Figure& figure) {
        for (const BodyPart& bodyPart : figure.bodyParts) add(bodyPart);
    }

    Json json(const Figure& figure) const {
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

    /// The height of the mesh's lowest point in a pose. Each transform is relative to the parent bone.
    float lowest(const Figure& figure, const std::vector<engine::Matrix>& boneTransforms) const {
        std::vector<engine::Matrix> bones;
        std::vector<engine::Matrix> moves;  // from the resting position to the new one
        for (std::size_t i = 0; i < figure.bones.size(); ++i) {
            const auto above = figure.bones[i].above;
            bones.push_back(above ? bones[*above] * boneTransforms[i] : boneTransforms[i]);
            moves.push_back(bones[i] * engine::placement(-figure.restingPosition(i), {}, {1, 1, 1}));
        }
        float lowest = std::numeric_limits<float>::max();
        for (std::size_t i = 0; i < places.size(); ++i)
            if (!figure.bones[owners[i].first].maySinkIntoGround)
                lowest = std::min(lowest, (engine::transformPoint(moves[owners[i].first], places[i]).y +
                                           engine::transformPoint(moves[owners[i].second], places[i]).y) /
                                              2);
        return places.empty() ? 0 : lowest;
    }

private:
    void add(const BodyPart& bodyPart) {
        const std::vector<Ring>& rings = bodyPart.rings;
        for (std::size_t i = 0; i + 1 < rings.size(); ++i) {
            const Vector3 middle = (rings[i].centre + rings[i + 1].centre) * 0.5f;
            const int near = addRing(bodyPart, i, rings[i].colour),
                      far = addRing(bodyPart, i + 1, rings[i].colour);
            for (int side = 0; side < bodyPart.sides; ++side) {
                const int next = (side + 1) % bodyPart.sides;
                addTriangle(near + side, far + side, far + next, middle);
                addTriangle(near + side, far + next, near + next, middle);
            }
        }
        close(bodyPart, 0, 1);
        close(bodyPart, rings.size() - 1, rings.size() - 2);
    }

    void close(const BodyPart& bodyPart, std::size_t ring, std::size_t neighbour) {
        const engine::Colour colour = bodyPart.rings[std::min(ring, neighbour)].colour;
        const int first = addRing(bodyPart, ring, colour);
        for (int side = 1; side + 1 < bodyPart.sides; ++side)
            addTriangle(first, first + side, first + side + 1, bodyPart.rings[neighbour].centre);
    }

    /// Adds the points of a ring, which lies across the direction of the limb. Returns the index of the first
    /// point.
    int addRing(const BodyPart& bodyPart, std::size_t place, const engine::Colour& colour) {
        const std::vector<Ring>& rings = bodyPart.rings;
        const Ring& ring = rings[place];
        const Vector3 way = engine::normalized(rings[std::min(place + 1, rings.size() - 1)].centre -
                                               rings[place ? place - 1 : 0].centre);
        const Vector3 right = std::abs(way.x) > 0.9f ? Vector3(0, 0, 1) : Vector3(1, 0, 0);
        const Vector3 across = engine::normalized(right - way * glm::dot(right, way));
        const Vector3 deep = glm::cross(across, way);
        const int first = static_cast<int>(places.size());
        for (int side = 0; side < bodyPart.sides; ++side) {
            // With an odd number of sides, an edge is in front. With an even number, a side is in front.
            const float angle = 2 * std::numbers::pi_v<float> *
                                (static_cast<float>(side) + (bodyPart.sides % 2 ? 0.0f : 0.5f)) /
                                static_cast<float>(bodyPart.sides);
            // With four sides, the ring's width and depth are measured between the sides, not between the
            // corners.
            const float size = bodyPart.sides == 4 ? std::numbers::sqrt2_v<float> : 1;
            const Vector3 point = ring.centre + across * (std::sin(angle) * ring.width * size) +
                                  deep * (std::cos(angle) * ring.depth * size);
            places.push_back(point);
            owners.emplace_back(ring.bone, ring.secondBone);
            points.add(toJsonList(point));
            colours.add(toJsonList({colour.r, colour.g, colour.b}));
            weights.add(ring.bone == ring.secondBone
                            ? toJsonList({static_cast<float>(ring.bone), 1})
                            : toJsonList({static_cast<float>(ring.bone), 0.5f,
                                          static_cast<float>(ring.secondBone), 0.5f}));
        }
        return first;
    }

    /// Adds a triangle whose front faces away from `inside`.
    void addTriangle(int a, int b, int c, const Vector3& inside) {
        const Vector3 front = glm::cross(places[b] - places[a], places[c] - places[a]);
        if (glm::dot(front, places[a] - inside) < 0) std::swap(b, c);
        for (const int corner : {a, b, c}) triangles.add(corner);
    }

    std::vector<Vector3> places;
    std::vector<std::pair<std::size_t, std::size_t>> owners;  ///< the bones that move each point
    Json points{Json::List()};
    Json colours{Json::List()};
    Json triangles{Json::List()};
    Json weights{Json::List()};
};

std::string bonePath(const Figure& figure, std::size_t bone) {
    const Bone& own = figure.bones[bone];
    return own.above ? bonePath(figure, *own.above) + "/" + own.name : own.name;
}

Pose::Turn rotationAndOffsetOf(const Pose& pose, std::size_t bone) {
    const auto found = pose.turns.find(bone);
    return found == pose.turns.end() ? Pose::Turn() : found->second;
}

/// How far the figure must be moved up to touch the ground in a pose.
float verticalOffsetToGround(const Figure& figure, const Body& body, const Pose& pose) {
    if (pose.isInAir) return 0;
    std::vector<engine::Matrix> boneTransforms;
    for (std::size_t bone = 0; bone < figure.bones.size(); ++bone) {
        const Pose::Turn turn = rotationAndOffsetOf(pose, bone);
        boneTransforms.push_back(engine::placement(figure.bones[bone].place + turn.offset,
                                                   engine::Rotation::fromEuler(turn.degrees), {1, 1, 1}));
    }
    return -body.lowest(figure, boneTransforms);
}

Json makeKeyframe(float time, const Vector3& value) {
    Json key{Json::List()};
    key.add(time).add(toJsonList(value));
    return key;
}

/// Computes where the bones of a figure are at any time of a clip, exactly as the engine does.
class Playing {
public:
    Playing(const Figure& figure, const Json& clip)
        : figure(figure), clip(engine::AnimationClip::read({name, clip.write(), nothing})) {
        const auto& parts = static_cast<const engine::AnimationClip&>(*this->clip).parts;
        for (std::size_t bone = 0; bone < figure.bones.size(); ++bone) {
            const auto found = std::ranges::find(parts, bonePath(figure, bone), &Part::path);
            tracks.push_back(found == parts.end() ? nullptr : &*found);
        }
    }

    Vector3 positionOf(std::size_t bone, float time) const {
        const Part* part = tracks[bone];
        return part && !part->position.empty() ? part->position.at(time) : figure.bones[bone].place;
    }
    std::vector<engine::Matrix> boneTransforms(float time) const {
        std::vector<engine::Matrix> boneTransforms;
        for (std::size_t bone = 0; bone < figure.bones.size(); ++bone) {
            engine::Rotation turn;
            if (const Part* part = tracks[bone]; part && !part->rotation.empty()) {
                const engine::Vector4 numbers = part->rotation.at(time);
                turn = engine::Rotation{numbers.x, numbers.y, numbers.z, numbers.w}.normalized();
            }
            boneTransforms.push_back(engine::placement(positionOf(bone, time), turn, {1, 1, 1}));
        }
        return boneTransforms;
    }

private:
    using Part = engine::AnimationClip::Part;
    struct Nothing final : engine::ReferenceResolver {
        engine::Tracked* find(std::string_view, Filter) const override { return nullptr; }
    };

    const Figure& figure;
    const std::string name = "figure";
    const Nothing nothing;
    const std::unique_ptr<engine::Asset> clip;
    std::vector<const Part*> tracks;  ///< null for a bone that doesn't move
};

/// The positions of the first bone, which moves all others. Between two poses on the ground, the figure stays
/// on the ground. When it jumps or lands, it doesn't sink into the ground.
Json rootBonePositionsOnGround(const Figure& figure, const Body& body, const Action& action,
                               const Playing& playing) {
    constexpr float seconds = 0.05f;  // between two positions
    Json places{Json::List()};
    for (std::size_t i = 0; i < action.moments.size(); ++i) {
        const Action::Keyframe& moment = action.moments[i];
        const Action::Keyframe& next = action.moments[std::min(i + 1, action.moments.size() - 1)];
        const float span = next.time - moment.time;
        const int looks = std::max(static_cast<int>(std::ceil(span / seconds)), 1);
        for (int look = 0; look < looks; ++look) {
            const float time = moment.time + span * static_cast<float>(look) / static_cast<float>(looks);
            const float height = body.lowest(figure, playing.boneTransforms(time));
            Vector3 place = playing.positionOf(0, time);
            if (height < 0 || !(moment.pose.isInAir || next.pose.isInAir)) place.y -= height;
            places.add(makeKeyframe(time, place));
        }
    }
    return places;
}

Json makeAnimationClip(const Figure& figure, const Body& body, const Action& action) {
    Json objects{Json::Members()};
    for (std::size_t bone = 0; bone < figure.bones.size(); ++bone) {
        Json turns{Json::List()}, places{Json::List()};
        bool isRotated = false, isMoved = false;
        for (const Action::Keyframe& moment : action.moments) {
            Pose::Turn turn = rotationAndOffsetOf(moment.pose, bone);
            if (bone == 0) turn.offset.y += verticalOffsetToGround(figure, body, moment.pose);
            isRotated = isRotated || turn.degrees != Vector3();
            isMoved = isMoved || turn.offset != Vector3();
            turns.add(makeKeyframe(moment.time, turn.degrees));
            places.add(makeKeyframe(moment.time, figure.bones[bone].place + turn.offset));
        }
        if (!isRotated && !isMoved && bone > 0) continue;
        Json tracks{Json::Members()};
        if (isRotated) tracks.set("rotation", std::move(turns));
        if (isMoved || bone == 0) tracks.set("position", std::move(places));
        objects.set(bonePath(figure, bone), std::move(tracks));
    }
    const float length = action.moments.back().time;
    Json events{Json::List()};
    const auto addEvent = [&events](float time, const std::string& function) {
        Json event{Json::List()};
        event.add(time).add(function);
        events.add(std::move(event));
    };
    for (const Action::Keyframe& moment : action.moments)
        if (!moment.event.empty()) addEvent(moment.time, moment.event);
    // The game counts these events to know how often an action has been played.
    addEvent(length, "OnExitAnimation");

    Json clip{Json::Members()};
    clip.set("length", length).set("objects", objects).set("events", std::move(events));
    Json root = objects[bonePath(figure, 0)];
    root.set("position", rootBonePositionsOnGround(figure, body, action, Playing(figure, clip)));
    clip.set("objects", objects.set(bonePath(figure, 0), std::move(root)));
    return clip;
}

Json makeAnimatorController(const Figure& figure, const std::string& name) {
    Json states{Json::Members()}, ways{Json::List()};
    const std::string& first = figure.actions.front().name;
    for (const Action& action : figure.actions) {
        Json state{Json::Members()};
        state.set("clip", name + "_" + action.name).set("loops", action.end == Action::End::loops);
        states.set(action.name, std::move(state));

        Json condition{Json::Members()}, way{Json::Members()};
        condition.set("action", action.number);
        way.set("to", action.name).set("if", std::move(condition)).set("blend", 0.12f);
        ways.add(std::move(way));
        if (action.end != Action::End::stands || action.name == first) continue;
        Json back{Json::Members()};
        back.set("from", action.name).set("to", first).set("atEnd", true).set("blend", 0.2f);
        ways.add(std::move(back));
    }
    Json layer{Json::Members()}, layers{Json::List()}, parameters{Json::List()}, controller{Json::Members()};
    layer.set("name", "Base Layer").set("default", first).set("states", std::move(states));
    layer.set("ways", std::move(ways));
    layers.add(std::move(layer));
    parameters.add("action");
    controller.set("parameters", std::move(parameters)).set("layers", std::move(layers));
    return controller;
}

Json makeColliderComponents(const BoneCollider& solid) {
    Json shape{Json::Members()}, components{Json::List()};
    shape.set("class", "FlexilCollider").set("m_Center", toJsonList(solid.place));
    shape.set("m_Radius", solid.radius).set("m_Height", solid.height);
    components.add(std::move(shape));
    return components;
}

/// The component that lets bones swing, with the shapes that they can't enter.
Json makeSpringBoneComponent(const Figure& figure, const std::string& name) {
    Json colliders{Json::List()}, chains{Json::List()}, manager{Json::Members()};
    for (std::size_t i = 0; i < figure.bones.size(); ++i)
        if (figure.bones[i].solid) colliders.add(name + "/" + bonePath(figure, i));
    for (const Swing& swing : figure.swings) {
        Json chain{Json::Members()};
        chain.set("name", "Bone:" + figure.bones[swing.bone].name);
        chain.set("m_Root", name + "/" + bonePath(figure, swing.bone));
        chain.set("m_Damping", 0.12f).set("m_Elasticity", swing.elasticity);
        chain.set("m_Stiffness", swing.stiffness).set("m_Inert", 0.6f).set("m_Radius", swing.radius);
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
        object.set("name", figure.bones[i].name).set("position", toJsonList(figure.bones[i].place));
        object.set("children", Json(Json::List()));
        if (const auto& solid = figure.bones[i].solid)
            object.set("components", makeColliderComponents(*solid));
        objects.push_back(std::move(object));
        bones.add(name + "/" + bonePath(figure, i));
    }
    Json top{Json::List()};
    // Each bone comes after its parent in the list. So this loop goes backward: an object has all its
    // children before it is added to its own parent.
    for (std::size_t i = objects.size(); i-- > 0;) {
        const auto above = figure.bones[i].above;
        if (!above) {
            top.add(std::move(objects[i]));
            continue;
        }
        Json children = objects[*above]["children"];
        children.add(std::move(objects[i]));
        objects[*above].set("children", std::move(children));
    }

    Json materials{Json::List()}, skin{Json::Members()}, body{Json::Members()}, animator{Json::Members()};
    materials.add(name);
    skin.set("class", "SkinnedMeshRenderer").set("mesh", name).set("materials", std::move(materials));
    skin.set("bones", std::move(bones));
    Json bodyComponents{Json::List()}, rootComponents{Json::List()}, made{Json::Members()};
    bodyComponents.add(std::move(skin));
    body.set("name", "body").set("components", std::move(bodyComponents));
    top.add(std::move(body));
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
    if (!figure.swings.empty()) rootComponents.add(makeSpringBoneComponent(figure, name));
    made.set("name", name).set("components", std::move(rootComponents)).set("children", std::move(top));
    return made;
}

void writeFigureFiles(const std::string& file, const std::string& folder) {
    const Figure figure = Figure::read(file);
    const std::string name = std::filesystem::path(file).stem();
    const auto write = [&](const std::string& ending, const Json& json) {
        engine::files::write(folder + "/" + name + ending, json.write());
    };
    const Body body(figure);
    write(".mesh.json", body.json(figure));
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
