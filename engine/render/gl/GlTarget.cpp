#include "engine/render/gl/GlTarget.h"

namespace engine {

GlTarget::GlTarget(const Form& form) : form(form) {
    width = form.width;
    height = form.height;
    if (form.isWindow) return;
    // Colours that are drawn to this texture are already multiplied by their opacity. So GlTexture can treat
    // it like an opaque texture, which needs no second copy with multiplied colours.
    isOpaque = true;
    glGenTextures(1, &plain.name);
    glBindTexture(GL_TEXTURE_2D, plain.name);
    const GLenum format = form.usesRgbaFormat ? GL_RGBA8 : GL_RG8;
    glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format), width, height, 0,
                 form.usesRgbaFormat ? GL_RGBA : GL_RG, GL_UNSIGNED_BYTE, nullptr);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, plain.name, 0);
    if (form.samples > 1) {
        glGenFramebuffers(1, &multisampledFramebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, multisampledFramebuffer);
        multisampledColour = addRenderbuffer(format, GL_COLOR_ATTACHMENT0);
    }
    if (form.depthBits > 0)
        depth = form.depthBits > 16 ? addRenderbuffer(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT)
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
    glDeleteRenderbuffers(1, &multisampledColour);
    glDeleteRenderbuffers(1, &depth);
}

GLuint GlTarget::addRenderbuffer(GLenum format, GLenum place) const {
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, form.samples > 1 ? form.samples : 0, format, width,
                                     height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    return buffer;
}

}  // namespace engine
