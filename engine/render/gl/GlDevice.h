#pragma once

#include "engine/assets/Asset.h"
#include "engine/math/Colour.h"
#include "engine/render/DrawList.h"
#include "engine/render/Mesh.h"
#include "engine/render/gl/GlLight.h"
#include "engine/render/gl/GlMesh.h"
#include "engine/render/gl/GlShader.h"
#include "engine/render/gl/GlTarget.h"
#include "engine/render/gl/GlTexture.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

struct SDL_Window;

namespace engine {

class GlRehearsal;
class Lighting;
class RenderTexture;

/// All that talks to OpenGL ES. Graphics makes the only one, and only this folder uses it. Textures, meshes
/// and shaders keep their copies on the device themselves; those that are missing or old are made anew when
/// something is drawn with them.
class GlDevice {
public:
    /// Throws when the window can't have an OpenGL context.
    explicit GlDevice(SDL_Window& window);
    ~GlDevice();
    GlDevice(const GlDevice&) = delete;
    GlDevice& operator=(const GlDevice&) = delete;

    /// Null while nothing can be drawn, also after the device was lost until Graphics has a new one.
    static GlDevice* current() { return instance && !instance->isLost() ? instance : nullptr; }

    /// The driver has lost the context, or other code has made another one current.
    bool isLost() const;

    /// From now on another thread lets the driver compile new shaders. Where draw() allows it, models that
    /// need one appear some frames later, instead of delaying the frame.
    void rehearse();
    /// False when something was left out of the latest picture because it wasn't ready.
    bool isPictureWhole() const { return wasWhole; }

    /// Makes the program for such a material ready. False when it can't be compiled.
    bool prepare(const Material& material);
    /// Sends its textures to the device, as far as this frame has time. False while some are missing.
    bool sendTextures(const Material& material);

    /// Everything is drawn to this texture until finish().
    void begin(const RenderTexture& target, int samples);
    /// The same for the picture that show() brings to the window. It is drawn directly to the window, unless
    /// it has to be readable later or edges are smoothed.
    void beginScreen(const RenderTexture& picture, int samples, bool isKept);
    /// Clears the depth, and the colour if there is one. This waits until something is drawn, because a
    /// shadow map may have to be drawn first, and a phone pays for leaving a picture that it has begun.
    void clear(const std::optional<Colour>& colour);
    /// `mayDefer` leaves out models whose textures or shaders would delay this frame. They appear in a later
    /// one. A model that was in the last picture always stays, even if its new material delays the frame.
    /// `overrideShader` draws all models, with the values of their own materials.
    void draw(const DrawList& list, bool mayDefer, const Shader* overrideShader = nullptr);
    /// If the depth isn't kept, a phone doesn't have to write it to its memory.
    void finish(bool keepsDepth = true);

    /// Fills the target with one picture, as the material shows it.
    void copy(const Texture& source, const Material& material, const RenderTexture& target);
    /// The same between begin() and finish().
    void cover(const Texture& source, const Material& material);
    /// Between these two, copy(), cover() and copyDepth() draw nothing: the driver only compiles what they
    /// need. endTrial() tells whether all of that is ready.
    void startTrial() { trial = true; }
    bool endTrial() { return std::exchange(trial, std::nullopt).value_or(true); }
    /// Copies the depth for materials: 0 at the near plane of the camera, 1 at the far one.
    void copyDepth(const RenderTexture& source, const Texture& target);
    Image read(const RenderTexture& texture);
    /// Nothing was drawn to it since it got its memory.
    static bool isBlank(const RenderTexture& texture);
    static void release(const Texture& texture) { texture.deviceCopy.reset(); }

    /// Ends a frame: brings the finished picture to the window, if it isn't there yet.
    void show(const RenderTexture& picture, int verticalSync);

private:
    struct SharedShader;

    GlShader& on(const Shader& shader);
    static GlTexture& on(const Texture& texture);
    static GlTarget& on(const RenderTexture& texture, int samples);
    static GlMesh& on(const Mesh& mesh);

    void begin(GlTarget& wanted, const RenderTexture* texture);
    void clearNow();
    bool isLit(const DrawList& list, const Shader* overrideShader);
    void drawSky(const Material& sky, const DrawList& list, bool mayDefer);
    void drawShadows(const Lighting& lighting, const DrawList& list, bool mayDefer);
    void castShadows(const DrawList& list, bool mayDefer);
    void drawItems(const DrawList& list, bool mayDefer, const Shader* overrideShader,
                   const Lighting* lighting);
    bool isRehearsed(const DrawList::Item& item, const Shader& shader, std::uint32_t features,
                     bool ignoresDepth);
    std::uint64_t variantFor(const DrawList::Item& item, const Shader& shader, std::uint32_t features,
                             bool mayDefer);
    void sendBones(const DrawList& list);
    void draw(const DrawList::Item& item);
    /// Sets up a program of this shader, which may be another than the material's own, with the values of the
    /// material. False when nothing can be drawn with it now.
    bool use(const Material& material, const Shader& shader, std::uint64_t variant,
             const Texture* mainTexture, bool mayDefer);
    /// Sets up the light for this model. False while its lightmap is missing.
    bool useLight(const Lighting& lighting, const DrawList::Item& item, bool mayDefer);
    void use(const GlShader::State& wanted);
    static const ShaderValue& valueFor(const Material& material, ShaderName name,
                                       const ShaderValue& standard);
    const Texture& textureFor(const Material& material, ShaderName name, const ShaderValue& standard,
                              const Texture* mainTexture) const;
    const Texture& lightmapFor(const DrawList::Item& item, std::size_t kind) const;
    static std::size_t samplerFor(const Texture& texture, const Shader& shader, const Material& material);
    /// Sends the texture to the device if it isn't there. False when that has to wait for another frame.
    bool send(const Texture& texture, bool isPicture, bool mayDefer);
    void clip(const DrawCall& call, const Matrix& toWorld);

    static inline GlDevice* instance = nullptr;

    SDL_Window& window;
    void* context = nullptr;
    GLenum (*resetStatus)() = nullptr;
    const GlShader::Program* program = nullptr;  ///< in use, if it could be compiled
    GlTarget* target = nullptr;                  ///< that is drawn to
    const RenderTexture* targetTexture = nullptr;
    std::optional<Colour> nextColour;  ///< see clear()
    bool isToBeCleared = false;
    bool isSeen = false;               ///< the window is visible
    std::optional<GlTarget> onWindow;  ///< as large as the window was in the latest frame
    GLint mostSamples = 1;
    std::optional<GlShader::State> state;  ///< in use; none when something else has changed it
    GLenum hiddenSide = GL_BACK;           ///< the side of triangles that isn't drawn
    Texture white;
    std::vector<std::weak_ptr<GlShader>> shaders;
    GLuint bones = 0;
    GLint boneAlignment = 1;
    std::vector<GLintptr> bonePlaces;  ///< of each pose in the list that is drawn, in bytes
    GlSamplers samplers;
    Mesh rectangle;  ///< that fills the view
    GlLight light;
    int lightmap = -1;              ///< index of the one whose textures are in use
    std::array<bool, 2> isBaked{};  ///< whether it has colours, and a shadow mask
    Shader casting;                 ///< draws nothing but depth
    Mesh box;                       ///< with the sky on its inner side
    std::uint64_t skyShownIn = 0;   ///< number of the latest picture with a sky, see `pictures`

    // In this frame.
    double sendingSeconds = 0;  ///< for textures
    bool hasSent = false;
    bool hasNewProgram = false;
    bool isShadowMapMissing = false;  ///< memory for the shadow map isn't ready
    bool isWhole = true;
    bool wasWhole = true;

    std::unique_ptr<GlRehearsal> rehearsal;
    std::optional<bool> trial;  ///< during a trial: whether everything has been ready so far

    /// Counts the pictures shown. A new device skips a number, since nothing was in its last picture.
    static inline std::uint64_t pictures = 0;
};

}  // namespace engine
