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

    /// Below a point of the screen, as the player sees it.
    static std::optional<engine::Vector3> GetGroundByScreenPoint(const engine::Vector2& point, float len);
    /// Its height below a point, or above by up to offsetHeight, plus offsetY. Where there is none, that of
    /// the point itself.
    static float GetGroundY(const engine::Vector3& p, float offsetY, float len, float offsetHeight);
    static engine::Vector3 GetGround(const engine::Vector3& p, float offsetY, float len);
    static void SetGroundPostion(const engine::Handle<engine::SceneObject>& go);

    /// What the camera sees now, of this size times textScale.
    static engine::Texture& CaptureCamera(engine::Camera& camera, const engine::Rect& rect, float textScale);
    /// Its box holds all widgets below it, also hidden ones.
    static void CalcBoxCollider(engine::SceneObject& go);

    /// The place of this lightmap in the engine's list. The same textures lie there once, however many models
    /// bring them along.
    static std::int32_t addLightmap(const engine::Lightmap& map);
    /// Takes those that models have brought along out of the list. A scene's own leave with the scene, so
    /// that one which is still on the screen keeps its light.
    static void DestoryAllLightmapData();
    /// Frees its textures.
    static void DestoryLightMapData(const engine::Lightmap& map);
};

}  // namespace client
