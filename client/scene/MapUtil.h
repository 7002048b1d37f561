#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector.h"
#include "engine/render/light/Lightmaps.h"

#include <cstdint>
#include <optional>

namespace engine {
class Camera;
class SceneObject;
class Texture;
}  // namespace engine

namespace client {

/// Functions for the ground of a map, for lightmaps, and for colliders of widgets. Main thread only.
class MapUtil : public engine::Permanent {
public:
    // Functions that find the ground, in units of the scene. `rayLength` is the length of the ray that
    // searches for it.

    /// Returns the point on the ground that the player sees at this point of the screen.
    static std::optional<engine::Vector3> GetGroundByScreenPoint(const engine::Vector2& point,
                                                                 float rayLength);
    /// Returns the height of the ground at `position`, plus offsetY. The ground may be below `position`, or
    /// up to offsetHeight above it. If there is no ground, returns the height of `position` itself.
    static float GetGroundY(const engine::Vector3& position, float offsetY, float rayLength,
                            float offsetHeight);
    static engine::Vector3 GetGround(const engine::Vector3& position, float offsetY, float rayLength);
    static void SetGroundPostion(const engine::Handle<engine::SceneObject>& go);

    /// Draws what the camera sees now into a new texture. The texture has the size of `rect` times
    /// textureScale.
    static engine::Texture& CaptureCamera(engine::Camera& camera, const engine::Rect& rect,
                                          float textureScale);
    /// Resizes the object's box collider so that it contains the widgets of the object and of all its
    /// descendants, even hidden ones.
    static void CalcBoxCollider(engine::SceneObject& go);

    /// Adds a lightmap to the engine's list and returns its index there. If several models have the same
    /// textures, these are added only once.
    static std::int32_t addLightmap(const engine::Lightmap& lightmap);
    /// Removes the lightmaps of models from the engine's list. The lightmaps of a scene stay until the scene
    /// is unloaded, or a visible scene would lose its light.
    static void DestoryAllLightmapData();
    /// Destroys the colour and the direction texture of a lightmap.
    static void DestoryLightMapData(const engine::Lightmap& lightmap);
};

}  // namespace client
