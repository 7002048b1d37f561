#include "engine/render/gl/GlTarget.h"

namespace engine {

GlTarget::GlTarget(const Description& description) : description(description) {
    width = description.width;
    height = description.height;
    if (description.isWindow) return;
    // Colours that are drawn to this texture are already multiplied by their opacity. So GlTexture can treat
    // it like an opaque texture, which needs no second copy with multiplied colours.
    isOpaque = true;
    glGenTextures(1, &plainTexture.name);
    glBindTexture(GL_TEXTURE_2D, plainTexture.name);
    const GLenum format = description.usesRgbaFormat ? GL_RGBA8 : GL_RG8;
    glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format), width, height, 0,
                 description.usesRgbaFormat ? GL_RGBA : GL_RG, GL_UNSIGNED_BYTE, nullptr);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, plainTexture.name, 0);
    if (description.samples > 1) {
        glGenFramebuffers(1, &multisampledFramebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, multisampledFramebuffer);
        colourRenderbuffer = addRenderbuffer(format, GL_COLOR_ATTACHMENT0);
    }
    if (description.depthBits > 0)
        depthRenderbuffer = description.depthBits > 16
                                ? addRenderbuffer(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT)
                                : addRenderbuffer(GL_DEPTH_COMPONENT16, GL_DEPTH_ATTACHMENT);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    // Clears the texture, which would otherwise show what other programs have left in this memory.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
}

GlTarget::~GlTarget() {
    if (!isUsable()) return;
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteFramebuffers(1, &multisampledFramebuffer);
    glDeleteRenderbuffers(1, &colourRenderbuffer);
    glDeleteRenderbuffers(1, &depthRenderbuffer);
}

GLuint GlTarget::addRenderbuffer(GLenum format, GLenum attachment) const {
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, description.samples > 1 ? description.samples : 0,
                                     format, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    return buffer;
}

}  // namespace engine
