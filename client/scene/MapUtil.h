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

/// Helpers for whatever stands on a map. Main thread only.
class MapUtil : public engine::Permanent {
public:
    // The ground, in units of the scene. `len` is how far a ray goes to find it.

    /// The ground that the player sees at this point of the screen.
    static std::optional<engine::Vector3> GetGroundByScreenPoint(const engine::Vector2& point, float len);
    /// The height of the ground below a point, or up to offsetHeight above it, plus offsetY. Without ground
    /// there it is the height of the point itself.
    static float GetGroundY(const engine::Vector3& p, float offsetY, float len, float offsetHeight);
    static engine::Vector3 GetGround(const engine::Vector3& p, float offsetY, float len);
    static void SetGroundPostion(const engine::Handle<engine::SceneObject>& go);

    /// Draws what the camera sees now into a new texture of this size times textScale.
    static engine::Texture& CaptureCamera(engine::Camera& camera, const engine::Rect& rect, float textScale);
    /// Resizes the object's box collider to hold all widgets below the object, also hidden ones.
    static void CalcBoxCollider(engine::SceneObject& go);

    /// Adds a lightmap to the engine's list and returns its index there. The same textures are added only
    /// once, however many models have them.
    static std::int32_t addLightmap(const engine::Lightmap& map);
    /// Removes the lightmaps of models from the list. Those of scenes stay until the scene is unloaded, or a
    /// scene that is still visible would lose its light.
    static void DestoryAllLightmapData();
    /// Frees its textures.
    static void DestoryLightMapData(const engine::Lightmap& map);
};

}  // namespace client
