#pragma once

#include "engine/render/RenderTexture.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace engine {

/// Makes its object a flat mirror, perpendicular to the object's up axis. In each frame, the mirror image for
/// the main camera is drawn into a texture, without shadows. The object's renderer gets this texture as
/// "_ReflectionTex", which the shader "Model/Mirror" shows.
class PlanarMirror final : public Component {
public:
    std::int32_t layers = -1;      ///< one bit for each layer that the mirror shows
    float resolutionScale = 0.5f;  ///< of the mirror image; 1 is that of the camera

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    void drawReflection();

    Handle<RenderTexture> reflectionTexture;
};

}  // namespace engine
