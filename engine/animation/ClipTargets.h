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

/// The objects that a set of clips moves, and their rest pose: the values that they have without any clip.
class ClipTargets {
public:
    using Pose = std::vector<ObjectPose>;
    /// For each part of a clip, the index of the object that it moves.
    using Places = std::vector<std::uint32_t>;

    /// Adds the objects that this clip moves. Objects that don't exist yet are skipped until
    /// findMissingObjects().
    Places add(SceneObject& root, const AnimationClip& clip);
    /// An object that clips have moved: the last pose that they gave it, and its pose without clips.
    struct Left {
        Handle<Transform> transform;
        ObjectPose last;
        ObjectPose rest;
    };
    /// Returns the objects that the clips have moved. `last` is the pose that was passed to write() last.
    std::vector<Left> leave(const Pose& last) const;
    /// Removes all clips. The objects stay in their current pose. Clips that are added later may move the
    /// same objects again, and need their rest pose. `earlier` is the result of leave() and contains it. If
    /// other code has moved an object after the last clip, its new pose becomes the rest pose.
    void clear(std::vector<Left> earlier);
    /// Searches again for the objects that didn't exist before.
    void findMissingObjects(SceneObject& root);

    const Pose& rest() const { return restPose; }
    static void sample(const AnimationClip& clip, const Places& places, float time, Pose& pose);
    /// Blends both poses, and stores the result in `to`. A share of 0 makes `to` equal to `from`, and a share
    /// of 1 leaves it unchanged.
    static void blend(const ObjectPose& from, float share, ObjectPose& to);

    /// Gives the objects this pose. Showing or hiding an object may call code that destroys this instance, so
    /// the caller must return right after this call.
    void write(const Pose& pose) const;

private:
    enum Kind : std::uint8_t { position = 1, rotation = 2, scale = 4, fieldOfView = 8, shown = 16 };
    struct Object {
        std::string path;
        Handle<Transform> transform;
        Handle<Camera> camera;
        std::uint8_t moves = 0;  ///< the values that clips change, as bits of Kind
    };

    void find(SceneObject& root, std::size_t place);

    std::vector<Object> objects;
    Pose restPose;           ///< in the order of `objects`
    std::vector<Left> left;  ///< the objects that earlier clips have moved, see clear()
};

}  // namespace engine
