#pragma once

#include "client/scene/shadow/ShadowAdjust.h"
#include "engine/core/Shared.h"
#include "engine/math/Matrix.h"
#include "engine/render/RenderTexture.h"

#include <cstdint>
#include <string>

namespace engine {
class Camera;
}

namespace client {

/// Shadows that need no light. A camera draws the objects of one layer from above into a texture, and the
/// shaders of scenes draw this texture over the ground. These shaders read the global values "_showShadow",
/// "_shadowDark", "_shadowTex" and "shadowMatrix". The client itself never switches these shadows on. Main
/// thread only.
class ShadowMananger : public engine::Permanent {
public:
    static ShadowMananger& instance();

    /// The layer of the objects that cast these shadows.
    static constexpr std::int32_t shadowLayerIndex = 10;
    static constexpr std::int32_t shadowLayer = 1 << shadowLayerIndex;

    /// Switches the shadows on or off. Each call raises the event "SHADOW_STATE_CHANGE".
    void shadowState(bool on);
    bool shadowState() const { return _shadowState; }

    /// Tells the shaders which part of the world the shadow texture covers. Must be called after the shadows'
    /// camera has moved.
    void updateMatrix();
    const engine::Matrix& matVP() const { return _matVP; }
    const engine::Handle<engine::RenderTexture>& rTexture() const { return _rTexture; }

    // These functions work only while the shadows are on.
    void updateGray(std::int32_t percent) const;  ///< sets how dark the shadows are, in percent
    void updateAngle1(float degrees) const { changeAdjustment(&ShadowAdjust::angle1, degrees); }
    void updateAngle2(float degrees) const { changeAdjustment(&ShadowAdjust::angle2, degrees); }
    void updateR(float radius) const { changeAdjustment(&ShadowAdjust::r, radius); }
    engine::Handle<ShadowAdjust> sa;  ///< moves the shadows' camera; null unless a developer sets it

    // Each function sets one coordinate of the shadows' camera.
    void updateCareamX(float posX) const { setCameraCoordinate(0, posX); }
    void updateCareamY(float posY) const { setCameraCoordinate(1, posY); }
    void updateCareamZ(float posZ) const { setCameraCoordinate(2, posZ); }

    /// Returns the numbers of a matrix, row by row: "1,0,0,0,0,1,...".
    static std::string matrixToString(const engine::Matrix& m);

private:
    ShadowMananger() = default;
    void buildShadowCam();
    void changeAdjustment(float ShadowAdjust::*member, float newValue) const;
    void setCameraCoordinate(int axis, float value) const;

    bool _shadowState = false;
    engine::Handle<engine::Camera> shadowCam;
    engine::Handle<engine::RenderTexture> _rTexture;
    engine::Matrix _matVP{1};
};

}  // namespace client
