#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <vector>

namespace engine {

/// How one object stands.
struct Stance {
    Vector3 position;
    Vector4 rotation{0, 0, 0, 1};
    Vector3 scale{1, 1, 1};
    float fieldOfView = 60;
    float shown = 1;

    bool operator==(const Stance&) const = default;
};

/// The objects that some clips move, and how they stand without them.
class Moved {
public:
    using Pose = std::vector<Stance>;
    /// For each part of a clip, which of the objects it moves.
    using Places = std::vector<std::uint32_t>;

    /// Finds the objects of one more clip. Those that aren't there are passed over until findMissing().
    Places add(SceneObject& root, const AnimationClip& clip);
    /// Where clips left an object, and where it was before them.
    struct Left {
        Handle<Transform> transform;
        Stance last;
        Stance rest;
    };
    /// After this last pose.
    std::vector<Left> leave(const Pose& last) const;
    /// Forgets the clips. Whoever still stands where they left it when others come, belongs where it was
    /// before.
    void clear(std::vector<Left> earlier);
    /// Looks again for those that are missing.
    void findMissing(SceneObject& root);

    const Pose& rest() const { return restPose; }
    static void sample(const AnimationClip& clip, const Places& places, float time, Pose& pose);
    /// On the way from one to the other: 0 is the first, 1 the second, where the result goes.
    static void blend(const Stance& from, float share, Stance& to);

    /// Puts them so. Whoever is shown or hidden by it may destroy everything here: nothing may follow.
    void write(const Pose& pose) const;

private:
    enum Kind : std::uint8_t { position = 1, rotation = 2, scale = 4, fieldOfView = 8, shown = 16 };
    struct Object {
        std::string path;
        Handle<Transform> transform;
        Handle<Camera> camera;
        std::uint8_t moves = 0;
    };

    void find(SceneObject& root, std::size_t place);

    std::vector<Object> objects;
    Pose restPose;  ///< in the same order
    std::vector<Left> left;
};

}  // namespace engine
