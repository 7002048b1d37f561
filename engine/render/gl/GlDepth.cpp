#include "engine/render/gl/GlDepth.h"

namespace engine {

GlDepth::GlDepth(int requestedWidth, int requestedHeight) {
    width = requestedWidth;
    height = requestedHeight;
    isOpaque = true;
    isFilterable = false;
    glGenTextures(1, &plainTexture.name);
    glBindTexture(GL_TEXTURE_2D, plainTexture.name);
    // The same format as in GlTarget, because depth can only be copied between equal formats.
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH24_STENCIL8, width, height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, plainTexture.name, 0);
}

GlDepth::~GlDepth() {
    if (isUsable()) glDeleteFramebuffers(1, &framebuffer);
}

void GlDepth::copyFrom(GLuint sourceFramebuffer) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, sourceFramebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
    glDepthMask(GL_TRUE);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
}

}  // namespace engine
