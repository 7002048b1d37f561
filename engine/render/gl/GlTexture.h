#pragma once

#include "engine/render/gl/GlObject.h"

#include <GLES3/gl3.h>

#include <array>
#include <cstddef>
#include <memory>

namespace engine {

/// The OpenGL samplers. They decide whether a texture repeats beyond its edges, and whether its mip levels
/// are used. They are freed with their OpenGL context.
struct GlSamplers {
    static constexpr std::size_t repeating = 1,
                                 withMipLevels = 2;  ///< their sum is an index in `samplerNames`

    void make();
    std::array<GLuint, 4> samplerNames{};
};

/// A texture on the graphics device. It has two forms there, each sent when it is first needed: the plain
/// texture, and one whose colours are multiplied by their opacity, see GlShader::isPremultiplied(). An opaque
/// texture needs only the plain form.
class GlTexture : public GlObject {
public:
    ~GlTexture() override;

    bool isUploaded(bool isPremultiplied) { return deviceTextureFor(isPremultiplied).name; }
    enum class Progress { isDone, uploading, waiting };
    /// Sends the whole texture at once, however long that takes. Returns `waiting` only if the device is
    /// lost.
    Progress uploadWholeTexture(const Texture& source, bool isPremultiplied);

    /// For a texture with a file: sends it in short steps. First, another thread decodes the picture and
    /// makes all mip levels. Then each call sends some rows.
    Progress uploadNextRows(const Texture& source, bool isPremultiplied);

    /// Sends the part of the texture that has changed. If that isn't possible, the copy on the device is
    /// deleted, and the whole texture is sent when it is next needed.
    void update(const Texture& source);

    /// Binds the texture. If it has changed, its mip levels are made again.
    void bind(const Texture& source, bool isPremultiplied);

    bool isFilterable = true;  ///< false for depth, which can't be interpolated between pixels

protected:
    struct DeviceTexture {
        GLuint name = 0;
        bool areMipLevelsUpToDate = false;
    };
    DeviceTexture plainTexture;
    bool isOpaque = false;
    int width = 0;
    int height = 0;

private:
    struct PendingUpload;

    DeviceTexture& deviceTextureFor(bool isPremultiplied) {
        return isPremultiplied && !isOpaque ? premultipliedTexture : plainTexture;
    }
    void updateSize(const Texture& source);
    void cancelUpload();
    void deleteDeviceTextures();

    DeviceTexture premultipliedTexture;
    std::shared_ptr<PendingUpload> pendingUpload;  ///< what uploadNextRows() is sending, or null
};

}  // namespace engine
