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

/// Draws every frame of the game into the window, for as long as this object exists. If the graphics device
/// is lost, Graphics replaces it; until then, the game goes on without a picture. Only one Graphics may exist
/// at a time. Main thread only.
class Graphics : public Tracked {
public:
    /// What has to wait while the driver compiles a new shader, which takes long: the whole frame, or only
    /// the models that use this shader. Such models appear some frames later.
    enum class ShaderCompilation : std::uint8_t { delaysFrames, delaysModels };
    /// The window must outlive this object.
    explicit Graphics(Window& window, ShaderCompilation shaderCompilation = ShaderCompilation::delaysFrames);
    ~Graphics() override;

    /// The latest frame as an image, as large as the window. The image is 0 x 0 if nothing has been drawn
    /// yet, and may be if `keepsLatestFrame` was false.
    static Image latestFrame();
    /// If false, frames may be drawn directly into the window, where latestFrame() can't read them. Frames of
    /// a headless window can always be read.
    static inline bool keepsLatestFrame = false;

    /// If true, the next frame isn't drawn, so that the screen keeps its picture, for example until a video
    /// has begun. After that frame, the value is false again.
    static inline bool skipsNextFrame = false;

    /// False if something is missing in the latest frame because its textures or shaders weren't ready.
    static bool isPictureComplete();

private:
    void makeDevice();
    void replaceDevice();
    void drawFrame();
    void drawScreen(const std::vector<DrawList>& views, int samples);
    bool canShowEffects(const Matrix& projection, int samples);
    void draw(const DrawList& view, bool drawsToScreen);

    Window& window;
    const ShaderCompilation shaderCompilation;
    std::unique_ptr<GlDevice> device;
    std::optional<double> nextDeviceRetryTime;  ///< as Clock::realSeconds(); set while the device is lost
    RenderTexture screenTexture;
    RenderTexture sceneTexture;  ///< the 3D picture, if it isn't drawn directly to the screen
    VolumePasses volumePasses;
};

/// Registers the classes and asset kinds of engine/render, so that bundles can contain them. The program
/// calls this function when it starts.
void registerRenderClasses();

}  // namespace engine
