#pragma once

#include "engine/render/gl/GlObject.h"

#include <GLES3/gl3.h>

#include <array>
#include <cstddef>
#include <memory>

namespace engine {

/// How textures are read between and beyond their pixels. Samplers end with their context.
struct GlSamplers {
    static constexpr std::size_t repeating = 1, withLevels = 2;  ///< their sum is an index in `all`

    void make();
    std::array<GLuint, 4> all{};
};

/// A texture on the graphics device. It lies there in two forms, each sent when it is first needed: as it is,
/// and multiplied by its opacity for shaders that show it as their picture, see GlShader::isPicture(). For an
/// opaque one both are the same.
class GlTexture : public GlObject {
public:
    ~GlTexture() override;

    bool isHere(bool isPicture) { return formFor(isPicture).name; }
    enum class Progress { isHere, goesOn, waits };
    /// Sends it at once, however long that takes. Returns `waits` only when the device is lost.
    Progress send(const Texture& source, bool isPicture);

    /// The same in short steps, for a texture with a file. Another thread makes the picture with all its mip
    /// levels, then each call sends some rows.
    Progress sendSome(const Texture& source, bool isPicture);

    /// Sends what has changed. If that isn't possible, the texture is deleted and later sent as a whole.
    void update(const Texture& source);

    /// Binds the texture. If it has changed, its mip levels are made anew.
    void bind(const Texture& source, bool isPicture);

    bool isFilterable = true;  ///< colours may be mixed when it is read between pixels

protected:
    struct Form {
        GLuint name = 0;
        bool areLevelsFresh = false;
    };
    Form plain;
    bool isOpaque = false;
    int width = 0;
    int height = 0;

private:
    struct Levels;

    Form& formFor(bool isPicture) { return isPicture && !isOpaque ? multiplied : plain; }
    void measure(const Texture& source);
    void cancelUpload();
    void forget();

    Form multiplied;
    std::shared_ptr<Levels> coming;
};

}  // namespace engine
