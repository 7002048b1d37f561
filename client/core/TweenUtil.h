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

/// Carries scene objects in a straight line from where they are to a local position, rotation or scale. Main
/// thread only.
///
///     TweenUtil::addTweenTargetPos(door, 0.5f, 0, 0, 2, 0, {this, &Room::onDoorOpen});
///
/// `time` is how long it takes and `delay` how long it waits before, in seconds of game time; at the end the
/// callback comes once. An object may have several steps, one after the other or together. A new one starts
/// the clocks of all of them again. A destroyed object takes its steps along.
///
/// A Lua function with its table is a callback, too.
class TweenUtil : public engine::Permanent {
public:
    using SceneObject = engine::Handle<engine::SceneObject>;
    using Target = std::optional<engine::Vector3>;
    using TargetRotation = std::optional<engine::Rotation>;

    /// Without any target nothing happens, and no callback comes.
    static void addTweenLua(SceneObject go, float time, float delay, const Target& targetPos,
                            const TargetRotation& targetRot, const Target& targetScale,
                            const engine::VoidCallback& callFun, const engine::VoidCallback& callLuaFun);
    static void addTween(SceneObject go, float time, float delay, const Target& targetPos,
                         const TargetRotation& targetRot, const Target& targetScale,
                         const engine::VoidCallback& callFun = nullptr);
    /// Position, Euler angles in degrees, scale.
    static void addTween(SceneObject go, float time, float delay, float px, float py, float pz, float rx,
                         float ry, float rz, float sx, float sy, float sz,
                         const engine::VoidCallback& callFun = nullptr);
    static void addTweenTargetPos(SceneObject go, float time, float delay, float tx, float ty, float tz,
                                  const engine::VoidCallback& callFun = nullptr);
    static void addTweenTargetScale(SceneObject go, float time, float delay, float sx, float sy, float sz,
                                    const engine::VoidCallback& callFun = nullptr);
    static void addTweenTargetRot(SceneObject go, float time, float delay, float rx, float ry, float rz,
                                  const engine::VoidCallback& callFun = nullptr);
    static void addTransTween(SceneObject go, float time, float delay, const engine::Vector3& targetPos);

    /// Both leave the objects where they are and call nobody.
    static void stop(SceneObject go);
    static void dispose();

    /// Its place among the objects that move or wait to, or -1.
    static std::int32_t getTweenStruct(SceneObject go);

private:
    static void onEnterFrame(float elapsed);
    static void stopEnterFrame();
};

}  // namespace client
