#pragma once

#include "engine/render/gl/GlTexture.h"

#include <GLES3/gl3.h>

namespace engine {

/// The depth of a finished picture, copied to a texture that shaders can read.
class GlDepth final : public GlTexture {
public:
    GlDepth(int requestedWidth, int requestedHeight);
    ~GlDepth() override;

    bool fits(int requestedWidth, int requestedHeight) const {
        return isUsable() && width == requestedWidth && height == requestedHeight;
    }
    void copyFrom(GLuint sourceFramebuffer);
    using GlTexture::height, GlTexture::plainTexture, GlTexture::width;

private:
    GLuint framebuffer = 0;
};

}  // namespace engine
