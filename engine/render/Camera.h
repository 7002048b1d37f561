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

/// Draws what lies along its forward axis, on the screen or into a texture. Base cameras with a `target` draw
/// before those without. Apart from that, the camera with the lowest `depth` draws first.
///
/// Screen points are in pixels, from the lower left corner of the screen or texture that the camera draws to.
/// Their z is the distance in front of the camera, and negative behind it.
class Camera final : public Component {
public:
    /// The first live camera whose object has the tag "MainCamera", or an empty handle. Tags may change, so
    /// don't keep the result.
    static Handle<Camera> main();
    /// All live cameras.
    static SearchResults<Camera> all();

    bool isOrthographic = false;
    float fieldOfView = 60;      ///< vertical, in degrees
    float orthographicSize = 5;  ///< half the height of the visible area
    float nearPlane = 0.3f;      ///< in an orthographic view, a negative one shows things behind the camera
    float farPlane = 1000;       ///< may be infinite
    std::int32_t layers = -1;    ///< one bit for each layer that the camera shows

    /// What the camera clears before it draws.
    enum class Clear : std::int32_t { sky = 1, colour = 2, depth = 3, nothing = 4 };
    Clear clear = Clear::sky;
    Colour background{0.19f, 0.3f, 0.47f, 0};

    float depth = 0;
    /// An overlay camera draws only as part of a stack, on top of the base camera and the overlays before it.
    bool isOverlay = false;
    /// The overlay cameras of this base camera, in the order of drawing.
    std::vector<Handle<Camera>> stack;
    void removeOverlay(const Handle<Camera>& overlay) { std::erase(stack, overlay); }
    void removeOverlaysExcept(const Handle<Camera>& overlay);

    /// The texture that the camera draws to; empty for the screen.
    Handle<RenderTexture> target;

    bool rendersShadows = true;

    // These values are stored, but have no effect.
    std::int32_t edgeSmoothing = 0;
    bool usesOcclusionCulling = true;  ///< leaves out models that are hidden behind others
    bool isDeferred = false;
    bool isHdr = true;
    bool isMultisampled = true;

    /// Draws to `target` at once, even if the camera is disabled. Without a target, nothing happens.
    /// `overrideShader` replaces the shaders of all models, but reads the values of their materials.
    void drawNow(const Handle<Shader>& overrideShader = {}) const;

    Vector3 screenToWorld(const Vector3& point) const;
    Vector3 worldToScreen(const Vector3& point) const;
    /// The ray that starts on the near plane at this screen point, and leads away from the camera.
    Ray rayThrough(const Vector2& point) const;
    /// The world position that appears at `viewportPoint` in the camera's picture, where (0, 0) is the lower
    /// left corner and (1, 1) the upper right one. `distance` is measured along the camera's forward axis.
    Vector3 viewportToWorld(const Vector2& viewportPoint, float distance) const;

    /// The size of the screen or texture that the camera draws to.
    Vector2 pictureSize() const;
    /// The matrix from the world to the camera's space. There, the camera looks along -z, as shaders expect.
    Matrix viewMatrix() const;
    /// The matrix from the camera's space to clip space, for a picture of this size.
    Matrix projectionMatrix(const Vector2& sizeInPixels) const;
    Matrix projectionMatrix() const { return projectionMatrix(pictureSize()); }
    /// The projection for shaders that read from the camera's picture. `intoTexture` makes no difference,
    /// because textures are drawn the same way up as the screen.
    Matrix projectionForShaders(bool /*intoTexture*/) const { return projectionMatrix(); }

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    Vector2 halfVisibleSize(float distance, const Vector2& sizeInPixels) const;

    mutable bool hasWarnedAboutFarPlane = false;
};

}  // namespace engine
