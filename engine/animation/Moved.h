#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <vector>

namespace engine {

/// The values of one object that clips can change.
struct ObjectPose {
    Vector3 position;
    Vector4 rotation{0, 0, 0, 1};
    Vector3 scale{1, 1, 1};
    float fieldOfView = 60;
    float shown = 1;

    bool operator==(const ObjectPose&) const = default;
};

/// The objects that some clips move, and the pose at rest that they have without clips.
class Moved {
public:
    using Pose = std::vector<ObjectPose>;
    /// For each part of a clip, which of the objects it moves.
    using Places = std::vector<std::uint32_t>;

    /// Finds the objects of one more clip. Those that aren't there are passed over until findMissing().
    Places add(SceneObject& root, const AnimationClip& clip);
    /// Where clips left an object, and where it was before them.
    struct Left {
        Handle<Transform> transform;
        ObjectPose last;
        ObjectPose rest;
    };
    /// Where the objects are left if `last` is the pose that was written last.
    std::vector<Left> leave(const Pose& last) const;
    /// Forgets the clips. `earlier` tells where they left their objects: one that is still there when new
    /// clips come keeps its earlier pose at rest.
    void clear(std::vector<Left> earlier);
    /// Looks again for objects that weren't there.
    void findMissing(SceneObject& root);

    const Pose& rest() const { return restPose; }
    static void sample(const AnimationClip& clip, const Places& places, float time, Pose& pose);
    /// Puts the blend of two stances into the second. A share of 0 gives the first one, 1 the second.
    static void blend(const ObjectPose& from, float share, ObjectPose& to);

    /// Gives the objects this pose. Showing or hiding one may call code that destroys this, so nothing may
    /// follow the call.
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
    Pose restPose;  ///< in the order of `objects`
    std::vector<Left> left;
};

}  // namespace engine
