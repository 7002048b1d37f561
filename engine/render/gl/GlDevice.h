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

class GlBackgroundCompiler;
class Lighting;
class RenderTexture;

/// The graphics device: all drawing goes through this class to OpenGL ES. Graphics creates the only GlDevice,
/// and only code in engine/render uses it. Textures, meshes and shaders own their copies on the device. If a
/// copy is missing or old, it is made again when something is drawn with it.
class GlDevice {
public:
    /// Throws when the window can't have an OpenGL context.
    explicit GlDevice(SDL_Window& window);
    ~GlDevice();
    GlDevice(const GlDevice&) = delete;
    GlDevice& operator=(const GlDevice&) = delete;

    /// Null if there is no device, for example until Graphics has replaced a lost one.
    static GlDevice* current() { return instance && !instance->isLost() ? instance : nullptr; }

    /// True if the driver has lost the OpenGL context, or if other code has made another context current.
    bool isLost() const;

    /// From now on, another thread lets the driver compile new shaders. Where draw() allows it, models that
    /// need one appear some frames later instead of delaying the frame.
    void startBackgroundCompiler();
    /// False if something was left out of the latest frame because it wasn't ready.
    bool isPictureComplete() const { return wasLastFrameComplete; }

    /// Compiles the shader for materials like this one. Returns false if it can't be compiled.
    bool prepare(const Material& material);
    /// Sends the material's textures to the device, as far as there is time in this frame. Returns false
    /// while some are missing.
    bool uploadTextures(const Material& material);

    /// From now on until finish(), everything is drawn to this texture.
    void begin(const RenderTexture& texture, int samples);
    /// Like begin(), but for the picture that show() brings to the window. It is drawn directly to the
    /// window, unless it has to be readable later, edges are smoothed, or the window is invisible or has
    /// another size.
    void beginScreen(const RenderTexture& picture, int samples, bool staysReadable);
    /// Clears the depth, and fills the picture with `colour` if that is given. This is delayed until
    /// something is drawn, because a shadow map may have to be drawn first. On a phone, it takes time to
    /// change the target in the middle of a picture.
    void clear(const std::optional<Colour>& colour);
    /// With `mayDeferToLaterFrame`, models whose textures or shaders would delay this frame are left out, and
    /// appear in a later one. A model that was in the previous frame is always drawn, even if its new
    /// material delays this frame. For `overrideShader`, see Camera::drawNow().
    void draw(const DrawList& list, bool mayDeferToLaterFrame, const Shader* overrideShader = nullptr);
    /// Ends the drawing to this target. If the depth isn't kept, a phone doesn't have to write it to its
    /// memory.
    void finish(bool keepsDepth = true);

    /// Draws the texture `source` with this material, so that it fills `destination`.
    void copy(const Texture& source, const Material& material, const RenderTexture& destination);
    /// Like copy(), but fills the current target. Call it between begin() and finish().
    void fillTarget(const Texture& source, const Material& material);
    /// Between these two calls, copy(), fillTarget() and copyDepth() draw nothing: the driver only compiles
    /// the shaders that they need. endDryRun() returns true if all of these are ready.
    void startDryRun() { dryRunResult = true; }
    bool endDryRun() { return std::exchange(dryRunResult, std::nullopt).value_or(true); }
    /// Copies the depth of a picture to a texture that materials can read: 0 is the camera's near plane, 1
    /// its far plane.
    void copyDepth(const RenderTexture& source, const Texture& destination);
    Image read(const RenderTexture& texture);
    static bool isBlank(const RenderTexture& texture);
    static void release(const Texture& texture) { texture.gpuCopy.reset(); }

    /// Ends a frame, and shows the finished picture in the window.
    void show(const RenderTexture& picture, int verticalSync);

private:
    struct SharedShader;

    // The copy of a shader, texture or mesh on the device. gpuCopyOf() creates or updates it if necessary.
    GlShader& gpuCopyOf(const Shader& shader);
    static GlTexture& gpuCopyOf(const Texture& texture);
    static GlTarget& gpuCopyOf(const RenderTexture& texture, int samples);
    static GlMesh& gpuCopyOf(const Mesh& mesh);

    void begin(GlTarget& newTarget, const RenderTexture* texture);
    void clearNow();
    bool needsLight(const DrawList& list, const Shader* overrideShader);
    void drawSky(const Material& sky, const DrawList& list, bool mayDeferToLaterFrame);
    void drawShadowMap(const Lighting& lighting, const DrawList& list, bool mayDeferToLaterFrame);
    void drawShadowCasters(const DrawList& list, bool mayDeferToLaterFrame);
    void drawItems(const DrawList& list, bool mayDeferToLaterFrame, const Shader* overrideShader,
                   const Lighting* lighting);
    bool canDrawWithoutDelay(const DrawList::Item& item, const Shader& shader, std::uint32_t features,
                             bool ignoresDepth);
    std::uint64_t variantFor(const DrawList::Item& item, const Shader& shader, std::uint32_t features,
                             bool mayDeferToLaterFrame);
    void uploadBones(const DrawList& list);
    void draw(const DrawList::Item& item);
    /// Makes a program of `shader` ready for drawing, with the values of `material`. The shader may be
    /// another one than that of the material. Returns false if nothing can be drawn with it now.
    bool useProgram(const Material& material, const Shader& shader, std::uint64_t variant,
                    const Texture* mainTexture, bool mayDeferToLaterFrame);
    /// Gives the program in use the light for this model. Returns false while the lightmap is missing.
    bool applyLighting(const Lighting& lighting, const DrawList::Item& item, bool mayDeferToLaterFrame);
    void applyState(const GlShader::State& newState);
    static const ShaderValue& valueFor(const Material& material, ShaderInputName name,
                                       const ShaderValue& defaultValue);
    const Texture& textureFor(const Material& material, ShaderInputName name, const ShaderValue& defaultValue,
                              const Texture* mainTexture) const;
    const Texture& lightmapFor(const DrawList::Item& item, std::size_t kind) const;
    static std::size_t samplerIndexFor(const Texture& texture, const Shader& shader,
                                       const Material& material);
    /// Sends the texture to the device, unless it is there already. Returns false if that has to wait for
    /// another frame.
    bool uploadTexture(const Texture& texture, bool isPremultiplied, bool mayDeferToLaterFrame);
    void applyClipRegions(const DrawCall& drawCall, const Matrix& toWorld);

    static inline GlDevice* instance = nullptr;

    SDL_Window& window;
    void* context = nullptr;
    GLenum (*getResetStatus)() = nullptr;
    const GlShader::Program* program = nullptr;  ///< in use
    GlTarget* target = nullptr;                  ///< the current target, between begin() and finish()
    const RenderTexture* targetTexture = nullptr;
    std::optional<Colour> pendingClearColour;
    bool isClearPending = false;
    bool isWindowVisible = false;
    std::optional<GlTarget> windowTarget;  ///< with the size that the window had in the latest frame
    GLint maxSamples = 1;
    std::optional<GlShader::State> state;  ///< the OpenGL state in use; empty if other code has changed it
    GLenum culledFace = GL_BACK;           ///< the side of triangles that isn't drawn
    Texture whiteTexture;
    std::vector<std::weak_ptr<GlShader>> shaders;
    GLuint bonesBuffer = 0;
    GLint uniformBufferAlignment = 1;
    /// For each entry of DrawList::poses(), its offset in `bonesBuffer`, in bytes.
    std::vector<GLintptr> poseOffsets;
    GlSamplers samplers;
    Mesh fullScreenRectangle;  ///< fills the whole picture
    GlLight light;
    int currentLightmapIndex = -1;             ///< index of the lightmap whose textures are in use
    std::array<bool, 2> hasLightmapTexture{};  ///< whether that lightmap has colours, and a shadow mask
    Shader shadowCasterShader;                 ///< for shadow maps: draws only the depth
    Mesh skyBox;                               ///< with the sky on its inner sides
    std::uint64_t lastFrameWithSky = 0;        ///< a frame number, see `frameNumber`

    // The state of the current frame.
    double textureUploadSeconds = 0;
    bool hasUploadedLargeTexture = false;
    bool hasNewProgram = false;        ///< this frame draws with a program for the first time
    bool isShadowMapMissing = false;   ///< the memory for the shadow map isn't ready
    bool isFrameComplete = true;       ///< nothing has been left out so far
    bool wasLastFrameComplete = true;  ///< the same about the previous frame

    std::unique_ptr<GlBackgroundCompiler> backgroundCompiler;
    /// Only set between startDryRun() and endDryRun(): whether everything has been ready so far.
    std::optional<bool> dryRunResult;

    /// Number of the current frame. A new GlDevice skips a number. So no model counts as shown in the
    /// previous frame, and draw() may leave out any model of the first frame.
    static inline std::uint64_t frameNumber = 0;
};

}  // namespace engine
