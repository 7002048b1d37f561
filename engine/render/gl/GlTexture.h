#pragma once

#include "engine/render/gl/GlObject.h"

#include <GLES3/gl3.h>

#include <array>
#include <cstddef>
#include <memory>

namespace engine {

/// How textures are read between and beyond their pixels. They end with their context.
struct GlSamplers {
    static constexpr std::size_t repeating = 1, withLevels = 2;  ///< added up, they lead to one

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
    /// At once, however long that takes. It waits only when the device is lost.
    Progress send(const Texture& source, bool isPicture);

    /// In short steps, for one that has a file: another thread makes the picture with all its levels, then
    /// some rows go over with each call.
    Progress sendSome(const Texture& source, bool isPicture);

    /// Sends what has changed, or forgets all when that isn't possible.
    void update(const Texture& source);

    /// Makes the smaller levels anew if something has changed.
    void bind(const Texture& source, bool isPicture);

    bool isMixable = true;  ///< a reading between pixels may give something between them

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
    void stopComing();
    void forget();

    Form multiplied;
    std::shared_ptr<Levels> coming;
};

}  // namespace engine
