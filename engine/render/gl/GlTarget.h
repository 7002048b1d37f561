#pragma once

#include "engine/render/gl/GlTexture.h"

#include <GLES3/gl3.h>

namespace engine {

/// A texture that can be drawn to, or the window itself. With several samples for each pixel, everything is
/// drawn to a second, larger buffer first, which GlDevice::finish() reduces to the texture.
struct GlTarget final : GlTexture {
    using GlTexture::height, GlTexture::plainTexture, GlTexture::width;

    struct Description {
        int width;
        int height;
        bool usesRgbaFormat;  ///< false for a texture that has only red and green
        int depthBits;
        int samples;
        bool isWindow = false;  ///< the window of the context, not a texture
    };
    explicit GlTarget(const Description& description);
    ~GlTarget() override;

    GLuint framebufferForDrawing() const {
        return description.samples > 1 ? multisampledFramebuffer : framebuffer;
    }

    const Description description;
    GLuint framebuffer = 0;
    GLuint multisampledFramebuffer = 0;
    bool isBlank = true;  ///< nothing has been drawn to it yet

private:
    GLuint addRenderbuffer(GLenum format, GLenum attachment) const;

    GLuint colourRenderbuffer = 0;
    GLuint depthRenderbuffer = 0;
};

}  // namespace engine
