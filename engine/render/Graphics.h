#pragma once

#include "engine/core/Handle.h"
#include "engine/render/DrawList.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/volume/VolumePasses.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace engine {

class GlDevice;
class Window;

/// Draws every frame of the game into the window, for as long as it lives. A lost graphics device is
/// replaced; while there is none, the game goes on without a picture. One at a time; main thread only.
class Graphics : public Tracked {
public:
    /// What waits while the driver compiles a new shader, which takes long: the whole frame, or only the
    /// models that need it, which then appear some frames later.
    enum class NewShaders : std::uint8_t { holdFrames, holdModels };
    /// The window must outlive this object.
    explicit Graphics(Window& window, NewShaders newShaders = NewShaders::holdFrames);
    ~Graphics() override;

    /// The latest frame, as large as the window. 0 x 0 when there is none, or when it wasn't kept.
    static Image picture();
    /// Set it before the frames that picture() is to return. Without it, a frame goes directly into the
    /// window, where it can't be read. Frames of a headless window are always kept.
    static inline bool keepsPictures = false;

    /// Leaves out the next frame, so that the screen keeps its picture, for example until a video has begun.
    static inline bool skipsFrame = false;

    /// False when something is missing in the latest frame because its textures or shaders weren't ready.
    static bool isPictureWhole();

private:
    void makeDevice();
    void replaceDevice();
    void drawFrame();
    void drawScreen(const std::vector<DrawList>& views, int samples);
    /// False while the driver still has to compile a shader of the effects that are on.
    bool canShowEffects(const Matrix& projection, int samples);
    void draw(const DrawList& view, bool isOnScreen);

    Window& window;
    const NewShaders newShaders;
    std::unique_ptr<GlDevice> device;
    std::optional<double> replaceAt;  ///< when to try again to replace a lost device, in real seconds
    RenderTexture screen;
    RenderTexture scene;  ///< the 3D picture, while it isn't drawn directly to the screen
    VolumePasses volumes;
};

/// Makes the classes and asset kinds of this folder known to content. The program calls it at its start.
void describeRenderClasses();

}  // namespace engine
