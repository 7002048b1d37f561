#include "client/scene/shadow/ShadowMananger.h"

#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/resource/holders/ShaderMananger.h"
#include "client/ui/controls/UICreate.h"
#include "engine/core/Number.h"
#include "engine/render/Camera.h"
#include "engine/render/ShaderValues.h"

namespace client {
namespace {

namespace shaderGlobals = engine::shaderGlobals;
using engine::Camera;
using engine::RenderTexture;

/// Draws the shadows' texture in each frame. All objects are drawn with the same shader.
class ShadowMapDrawer final : public engine::Component {
protected:
    void onLateUpdate() override {
        object().get<Camera>()->drawNow(ShaderMananger::getInstance().getShader("genShadow"));
    }
};

}  // namespace

ShadowMananger& ShadowMananger::instance() {
    static ShadowMananger& singleton = *new ShadowMananger;
    return singleton;
}

void ShadowMananger::shadowState(bool on) {
    _shadowState = on;
    if (on) buildShadowCam();
    if (shadowCam) shadowCam->object().getOrAdd<ShadowMapDrawer>().enabled(on);
    shaderGlobals::set("_showShadow", on ? 1.0f : 0.0f);
    MsgUtil::callFunc(EventsDefine::SHADOW_STATE_CHANGE);
}

void ShadowMananger::buildShadowCam() {
    const auto cameraRoot = ContainerUtil::getConainer("camRoot");
    if (!cameraRoot) return;
    if (!shadowCam) {
        engine::SceneObject& object = UICreate::createHolon(cameraRoot, -5, 8, -5);
        object.name("shadowCam");
        object.transform().lookAt(cameraRoot->transform().position());
        Camera& camera = object.add<Camera>();
        camera.enabled(false);  // the engine must not draw this camera, because ShadowMapDrawer does
        camera.clear = Camera::Clear::colour;
        camera.background = {1, 1, 1, 1};
        camera.isOrthographic = true;
        camera.orthographicSize = 5;
        camera.nearPlane = 1;
        camera.farPlane = 50;
        camera.isHdr = camera.isMultisampled = false;
        camera.layers = shadowLayer;
        if (!_rTexture) _rTexture = RenderTexture::make(512, 512, 0);
        camera.target = _rTexture;
        shadowCam = camera;
    }
    shaderGlobals::set("_shadowDark", 0.5f);
    shaderGlobals::set("_shadowTex", engine::ShaderValue(engine::Handle<engine::Texture>(_rTexture)));
}

void ShadowMananger::updateMatrix() {
    if (!_shadowState || !shadowCam) return;
    constexpr float depth = -0.02040815f;  // the shaders in the game's content rely on this value
    engine::Matrix camProjection = shadowCam->projectionForShaders(true);
    camProjection[2][2] = camProjection[3][2] = depth;
    _matVP = camProjection * shadowCam->viewMatrix();
    shaderGlobals::set("shadowMatrix", engine::ShaderValue(_matVP));
}

void ShadowMananger::updateGray(std::int32_t percent) const {
    if (_shadowState) shaderGlobals::set("_shadowDark", static_cast<float>(percent) / 100);
}

void ShadowMananger::changeAdjustment(float ShadowAdjust::*member, float newValue) const {
    if (!_shadowState || !sa) return;
    (*sa).*member = newValue;
    sa->canAdjust = true;
}

void ShadowMananger::setCameraCoordinate(int axis, float value) const {
    if (!shadowCam) return;
    engine::Vector3 position = shadowCam->transform().localPosition();
    position[axis] = value;
    shadowCam->transform().localPosition(position);
}

std::string ShadowMananger::matrixToString(const engine::Matrix& m) {
    std::string text;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            text += (text.empty() ? "" : ",") + engine::toText(m[column][row]);
    return text;
}

}  // namespace client
