#pragma once

#include "engine/core/Callback.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <optional>

namespace engine {
class SceneObject;
}

namespace client {

/// Moves, turns or scales scene objects at a constant speed, from their current state to a local position,
/// rotation or scale. Main thread only.
///
///     TweenUtil::addTweenTargetPos(door, 0.5f, 0, 0, 2, 0, {this, &Room::onDoorOpen});
///
/// `delay` is the wait before the movement and `time` its duration, in seconds of game time. At the end, the
/// callback is called once. Each call adds one movement, called a step, to the object. An object may have
/// several steps at the same time or one after the other, but each new step sets the elapsed time of all of
/// them back to 0. If the object is destroyed, its steps end without a callback.
///
/// Scripts may pass a Lua function with its table as the callback.
class TweenUtil : public engine::Permanent {
public:
    using SceneObject = engine::Handle<engine::SceneObject>;
    using Target = std::optional<engine::Vector3>;
    using TargetRotation = std::optional<engine::Rotation>;

    /// If no target is given, nothing happens and no callback is called.
    static void addTweenLua(SceneObject object, float time, float delay, const Target& targetPos,
                            const TargetRotation& targetRot, const Target& targetScale,
                            const engine::VoidCallback& callFun, const engine::VoidCallback& callLuaFun);
    static void addTween(SceneObject object, float time, float delay, const Target& targetPos,
                         const TargetRotation& targetRot, const Target& targetScale,
                         const engine::VoidCallback& callFun = nullptr);
    /// The targets are a position (p...), a rotation in degrees (r...) and a scale (s...).
    static void addTween(SceneObject object, float time, float delay, float px, float py, float pz, float rx,
                         float ry, float rz, float sx, float sy, float sz,
                         const engine::VoidCallback& callFun = nullptr);
    static void addTweenTargetPos(SceneObject object, float time, float delay, float tx, float ty, float tz,
                                  const engine::VoidCallback& callFun = nullptr);
    static void addTweenTargetScale(SceneObject object, float time, float delay, float sx, float sy, float sz,
                                    const engine::VoidCallback& callFun = nullptr);
    static void addTweenTargetRot(SceneObject object, float time, float delay, float rx, float ry, float rz,
                                  const engine::VoidCallback& callFun = nullptr);
    static void addTransTween(SceneObject object, float time, float delay, const engine::Vector3& targetPos);

    /// stop() stops one object, and dispose() all of them. They stay where they are, and no callback is
    /// called.
    static void stop(SceneObject object);
    static void dispose();

    /// The object's index in the list of moving objects, or -1 if TweenUtil doesn't move it.
    static std::int32_t getTweenStruct(SceneObject object);

private:
    static void onEnterFrame(float elapsed);
    static void stopEnterFrame();
};

}  // namespace client
