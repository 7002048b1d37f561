#pragma once

#include "engine/render/light/Lighting.h"

#include <GLES3/gl3.h>

namespace engine {

/// The light of the picture that is being drawn, on the graphics device. It ends with the device.
class GlLight {
public:
    void make();
    /// For all lit programs that draw from now on.
    void send(const Lighting& lighting);
    /// Everything is drawn into an empty shadow map until the device turns to another target.
    void beginShadowMap(int size);

private:
    GLuint block = 0;
    GLuint shadowMap = 0;
    GLuint framebuffer = 0;
    int side = 0;
};

}  // namespace engine
