#pragma once

#include "engine/assets/Asset.h"
#include "engine/math/Colour.h"
#include "engine/render/DrawList.h"
#include "engine/render/Mesh.h"
#include "engine/render/gl/GlShader.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

struct SDL_Window;

namespace engine {

class RenderTexture;

/// All that talks to OpenGL ES. Graphics makes the only one, and only this folder uses it. Textures, meshes
/// and shaders keep their copies on the device themselves; those that are missing or old are made anew when
/// something is drawn with them.
class GlDevice {
public:
    /// Throws when there is no context to be had for this window.
    explicit GlDevice(SDL_Window& window);
    ~GlDevice();
    GlDevice(const GlDevice&) = delete;
    GlDevice& operator=(const GlDevice&) = delete;

    /// Null while nothing can be drawn.
    static GlDevice* current() { return instance; }

    const std::string& name() const { return deviceName; }
    /// The driver has given the context up.
    bool isLost() const;

    /// Makes the program for such a material ready. False when it can't be compiled.
    bool prepare(const Material& material);

    /// Everything is drawn here until finish().
    void begin(const RenderTexture& target, int samples);
    /// The depth, too.
    void clear(const std::optional<Colour>& colour);
    void draw(const DrawList& list);
    void finish();

    /// Fills the target with one picture, as the material shows it.
    void copy(const Texture& source, const Material& material, const RenderTexture& target);
    Image read(const RenderTexture& texture);
    static void release(const Texture& texture) { texture.deviceCopy.reset(); }

    /// Ends a frame: brings the finished picture to the window.
    void show(const RenderTexture& picture, int verticalSync);

private:
    struct GlTexture;
    struct GlTarget;
    struct GlMesh;

    static GlShader& on(const Shader& shader);
    static GlTexture& on(const Texture& texture);
    static GlTarget& on(const RenderTexture& texture, int samples);
    static GlMesh& on(const Mesh& mesh);

    void draw(const DrawList::Item& item, bool isFlat);
    void use(const Material& material, const Texture* mainTexture, std::uint32_t features);
    void bind(GLint unit, const Texture* texture, bool repeats);
    void clip(const DrawCall& call, const Matrix& toWorld);

    static inline GlDevice* instance = nullptr;

    SDL_Window& window;
    void* context = nullptr;
    GLenum (*resetStatus)() = nullptr;
    std::string deviceName;
    const GlShader::Program* program = nullptr;  ///< in use, if it could be compiled
    GlTarget* target = nullptr;                  ///< that is drawn to
    const RenderTexture* targetTexture = nullptr;
    bool isSeen = false;  ///< somebody may look at the window
    GLint mostSamples = 1;
    GLuint white = 0;
    GLuint bones = 0;
    std::array<GLuint, 3> samplers{};  ///< clamped; repeating, without and with mip levels
    Mesh rectangle;                    ///< that fills the view
};

}  // namespace engine
