#include "engine/render/gl/GlLight.h"

#include "engine/core/Background.h"
#include "engine/render/gl/GlShader.h"

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace engine {

/// Memory of the size that the driver will need for the shadow map. It is freed right before the driver
/// allocates its own. GlTexture::PendingUpload::reservedMemory explains how this avoids a delay.
struct GlLight::ReservedMemory {
    std::vector<std::uint8_t> bytes;
    std::atomic<bool> isAllocated = false;
};

void GlLight::make() {
    glGenBuffers(1, &uniformBuffer);
    glBindBuffer(GL_UNIFORM_BUFFER, uniformBuffer);
    // White light, for lit materials that are used outside of a scene, for example to copy a picture.
    Lighting::UniformBlock whiteLight{};
    whiteLight.ambient = {1, 1, 1, 1};
    whiteLight.forward = {0, 0, 1, 1};
    glBufferData(GL_UNIFORM_BUFFER, sizeof(whiteLight), &whiteLight, GL_STREAM_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, GlShader::lightBlockBinding, uniformBuffer);
}

void GlLight::upload(const Lighting& lighting) {
    glBindBuffer(GL_UNIFORM_BUFFER, uniformBuffer);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(Lighting::UniformBlock), &lighting.uniformBlock, GL_STREAM_DRAW);
    glActiveTexture(GL_TEXTURE0 + GlShader::shadowMapTextureUnit);
    glBindTexture(GL_TEXTURE_2D, lighting.cascades.empty() ? 0 : shadowMap);
    glBindSampler(GlShader::shadowMapTextureUnit, 0);
}

bool GlLight::reserveShadowMapMemory(int size) {
    if (shadowMapSize == size) return true;
    if (!reservedMemory) {
        reservedMemory = std::make_shared<ReservedMemory>();
        background::run([memory = reservedMemory, size] {
            constexpr std::size_t bytesPerPixel = 4, extraBytes = 1 << 16;
            memory->bytes.resize(static_cast<std::size_t>(size) * size * bytesPerPixel + extraBytes);
            memory->isAllocated = true;
        });
    }
    return reservedMemory->isAllocated;
}

void GlLight::beginShadowMap(int size) {
    if (shadowMapSize != size) {
        reservedMemory.reset();
        shadowMapSize = size;
        glDeleteTextures(1, &shadowMap);
        glGenTextures(1, &shadowMap);
        glActiveTexture(GL_TEXTURE0 + GlShader::shadowMapTextureUnit);
        glBindTexture(GL_TEXTURE_2D, shadowMap);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, size, size);
        // Shaders that read the shadow map get how much light arrives, instead of the depth.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        if (!framebuffer) glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadowMap, 0);
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
}

}  // namespace engine
