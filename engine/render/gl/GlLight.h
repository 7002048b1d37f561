#pragma once

#include "engine/render/light/Lighting.h"

#include <GLES3/gl3.h>

#include <memory>

namespace engine {

/// Data on the graphics device: the light of the picture that is being drawn. It is freed with the device.
class GlLight {
public:
    void make();
    /// Sets the light for all lit programs that draw from now on.
    void upload(const Lighting& lighting);
    /// Allocates memory for a shadow map of this size on another thread, because doing it here would delay a
    /// frame. Returns false until the memory is ready. beginShadowMap() also works without this call.
    bool reserveShadowMapMemory(int size);
    /// Clears the shadow map. From now on, everything is drawn into it, until the device changes to another
    /// target.
    void beginShadowMap(int size);

private:
    GLuint uniformBuffer = 0;
    GLuint shadowMap = 0;
    GLuint framebuffer = 0;
    int shadowMapSize = 0;
    struct ReservedMemory;
    std::shared_ptr<ReservedMemory> reservedMemory;
};

}  // namespace engine
