#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Matrix.h"
#include "engine/math/Ray.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <vector>

namespace engine {

class RenderTexture;
class Shader;

/// Sees what lies along its forward axis and draws it, on the screen or into a texture. Base cameras draw by
/// `depth`, the lowest first, each followed by the overlays of its stack.
///
/// Screen points are pixels from the lower left corner of what the camera draws on; their z is the distance
/// in front of the camera, and below 0 behind it.
class Camera final : public Component {
public:
    /// The first enabled one whose object is tagged "MainCamera"; tags change, so ask each time.
    static Handle<Camera> main();
    /// All live ones.
    static Found<Camera> all();

    bool isOrthographic = false;
    float fieldOfView = 60;      ///< vertical, in degrees
    float orthographicSize = 5;  ///< half the height that it sees
    float nearPlane = 0.3f;      ///< may be below 0 in an orthographic view, to see behind itself
    float farPlane = 1000;       ///< may be infinite
    std::int32_t layers = -1;    ///< one bit for each layer that it sees

    /// What it clears before it draws.
    enum class Clear : std::int32_t { sky = 1, colour = 2, depth = 3, nothing = 4 };
    Clear clear = Clear::sky;
    Colour background{0.19f, 0.3f, 0.47f, 0};

    float depth = 0;
    /// An overlay draws only as part of a stack, onto what the base camera and the overlays before it drew.
    bool isOverlay = false;
    /// In the order of drawing.
    std::vector<Handle<Camera>> stack;
    void removeOverlay(const Handle<Camera>& overlay) { std::erase(stack, overlay); }
    void removeOverlaysExcept(const Handle<Camera>& overlay);

    /// The texture that it draws to; empty for the screen.
    Handle<RenderTexture> target;

    bool rendersShadows = true;

    // Stored without effect.
    std::int32_t edgeSmoothing = 0;
    bool leavesOutHidden = true;  ///< what lies behind other things
    bool isDeferred = false;
    bool isHdr = true;
    bool isMultisampled = true;

    /// Draws to `target` at once, also while the camera is switched off. Without a target nothing happens.
    /// `overrideShader` draws all models, with the values of their own materials.
    void drawNow(const Handle<Shader>& overrideShader = {}) const;

    Vector3 screenToWorld(const Vector3& point) const;
    Vector3 worldToScreen(const Vector3& point) const;
    /// From the near plane through a screen point.
    Ray rayThrough(const Vector2& point) const;
    /// By its place in the view, where (0, 0) is the lower left and (1, 1) the upper right corner.
    Vector3 viewToWorld(const Vector2& place, float distance) const;

    /// The size of the screen or texture that it draws to.
    Vector2 pixels() const;
    /// From the world to the camera, which looks down -z there, as shaders expect it.
    Matrix view() const;
    /// From the space of view() into the cube from -1 to 1, for a picture of this size.
    Matrix projection(const Vector2& pixels) const;
    Matrix projection() const { return projection(pixels()); }
    /// For shaders that look something up in the camera's picture. `intoTexture` makes no difference here,
    /// because textures are drawn the same way up as the screen.
    Matrix deviceProjection(bool /*intoTexture*/) const { return projection(); }

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    Vector2 extent(float distance, const Vector2& pixels) const;

    mutable bool hasWarned = false;
};

}  // namespace engine
