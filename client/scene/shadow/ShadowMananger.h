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

/// Shadows without a light: a camera above the rig draws the objects that throw them into a texture, which
/// the shaders of scenes lay over the ground. They read "_showShadow", "_shadowDark", "_shadowTex" and
/// "shadowMatrix". The client itself never switches this on. Main thread only.
class ShadowMananger : public engine::Permanent {
public:
    static ShadowMananger& instance();

    /// The layer of the objects that throw these shadows.
    static constexpr std::int32_t shadowLayerIndex = 10;
    static constexpr std::int32_t shadowLayer = 1 << shadowLayerIndex;

    /// Each change raises "SHADOW_STATE_CHANGE".
    void shadowState(bool on);
    bool shadowState() const { return _shadowState; }

    /// Tells the shaders where the texture lies, after its camera has moved.
    void updateMatrix();
    const engine::Matrix& matVP() const { return _matVP; }
    const engine::Handle<engine::RenderTexture>& rTexture() const { return _rTexture; }

    // These work only while the shadows are on.
    void updateGray(std::int32_t val) const;  ///< how dark, in percent
    void updateAngle1(float val) const { adjust(&ShadowAdjust::angle1, val); }
    void updateAngle2(float val) const { adjust(&ShadowAdjust::angle2, val); }
    void updateR(float val) const { adjust(&ShadowAdjust::r, val); }
    engine::Handle<ShadowAdjust> sa;  ///< places the camera; none unless somebody sets it

    // One coordinate of the camera's place on the rig.
    void updateCareamX(float posX) const { place(0, posX); }
    void updateCareamY(float posY) const { place(1, posY); }
    void updateCareamZ(float posZ) const { place(2, posZ); }

    /// Row by row: "1,0,0,0,0,1,...".
    static std::string matrixToString(const engine::Matrix& m);

private:
    ShadowMananger() = default;
    void buildShadowCam();
    void adjust(float ShadowAdjust::*value, float val) const;
    void place(int axis, float value) const;

    bool _shadowState = false;
    engine::Handle<engine::Camera> shadowCam;
    engine::Handle<engine::RenderTexture> _rTexture;
    engine::Matrix _matVP{1};
};

}  // namespace client
