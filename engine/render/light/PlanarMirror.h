#pragma once

#include "engine/render/RenderTexture.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace engine {

/// Makes a flat mirror of its object: the plane through its place, across its up axis. In each frame it draws
/// what the main camera would see there, without shadows, for the "_ReflectionTex" of the renderer beside it;
/// the material "Model/Mirror" shows that. Hidden and shown again, it begins anew.
class PlanarMirror final : public Component {
public:
    std::int32_t layers = -1;  ///< one bit for each that it reflects
    float resolution = 0.5f;   ///< beside that of the camera

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    void draw();

    Handle<RenderTexture> picture;
};

}  // namespace engine
