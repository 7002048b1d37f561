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
    /// For each AnimatedObject of a clip, the index of the object that it moves.
    using ObjectIndices = std::vector<std::uint32_t>;

    /// Adds the objects that this clip moves. Objects that don't exist yet are skipped until
    /// findMissingObjects().
    ObjectIndices addClip(SceneObject& root, const AnimationClip& clip);
    /// An object that clips have moved: the last pose that they gave it, and its pose without clips.
    struct MovedObject {
        Handle<Transform> transform;
        ObjectPose lastPose;
        ObjectPose restPose;
    };
    /// Returns the objects that the clips have moved. `lastPose` is the pose that was passed to applyPose()
    /// last.
    std::vector<MovedObject> listMovedObjects(const Pose& lastPose) const;
    /// Removes all clips. The objects stay in their current pose. Clips that are added later may move the
    /// same objects again, and need their rest pose. `earlierObjects` is the result of listMovedObjects() and
    /// contains it. If other code has moved an object after the last clip, its new pose becomes the rest
    /// pose.
    void clear(std::vector<MovedObject> earlierObjects);
    /// Searches again for the objects that didn't exist before.
    void findMissingObjects(SceneObject& root);

    const Pose& poseWithoutClips() const { return restPose; }
    static void sample(const AnimationClip& clip, const ObjectIndices& objectIndices, float time, Pose& pose);
    /// Blends both poses, and stores the result in `to`. A weight of 0 makes `to` equal to `from`, and a
    /// weight of 1 leaves it unchanged. `to.shown` never changes.
    static void blend(const ObjectPose& from, float weight, ObjectPose& to);

    /// Gives the objects this pose. Showing or hiding an object may call code that destroys this instance, so
    /// the caller must return right after this call.
    void applyPose(const Pose& pose) const;

private:
    enum PoseValue : std::uint8_t { position = 1, rotation = 2, scale = 4, fieldOfView = 8, shown = 16 };
    struct Object {
        std::string path;
        Handle<Transform> transform;
        Handle<Camera> camera;
        std::uint8_t changedValues = 0;  ///< the values that clips change, as bits of PoseValue
    };

    void findObject(SceneObject& root, std::size_t objectIndex);

    std::vector<Object> objects;
    Pose restPose;                                 ///< in the order of `objects`
    std::vector<MovedObject> earlierMovedObjects;  ///< the objects that earlier clips have moved, see clear()
};

}  // namespace engine
