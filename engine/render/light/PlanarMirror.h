#pragma once

#include "engine/render/RenderTexture.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace engine {

/// Makes its object a flat mirror: the plane through its position, across its up axis. In each frame it draws
/// what the main camera sees there, without shadows, as the "_ReflectionTex" of the object's renderer. The
/// material "Model/Mirror" shows that.
class PlanarMirror final : public Component {
public:
    std::int32_t layers = -1;  ///< one bit for each that it reflects
    float resolution = 0.5f;   ///< of the reflection, as a share of the camera's

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    void draw();

    Handle<RenderTexture> picture;
};

}  // namespace engine
