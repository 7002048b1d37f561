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

/// Draws every frame of the game into its window, for as long as it lives. When the graphics device is lost,
/// it takes a new one. While there is none to be had, the game goes on without a picture. One at a time; main
/// thread only.
class Graphics : public Tracked {
public:
    /// A driver takes long to compile a shader that it meets for the first time. Either the frame waits for
    /// it, or the models with it show some frames later. The window must outlive this.
    enum class NewShaders : std::uint8_t { holdFrames, holdModels };
    explicit Graphics(Window& window, NewShaders newShaders = NewShaders::holdFrames);
    ~Graphics() override;

    /// What the screen shows, as large as the window: the latest frame. 0 x 0 when nothing was drawn.
    static Image picture();
    /// Set it before the frames of which you want a picture: a window that people see has the only one.
    /// Headless frames are always kept.
    static inline bool keepsPictures = false;

    /// The screen keeps what it shows for one more frame, while what is to replace that is still to come.
    static inline bool skipsFrame = false;

    /// Nothing was left out of the latest frame because its textures or shaders are still to come.
    static bool isPictureWhole();

private:
    void makeDevice();
    void replaceDevice();
    void drawFrame();
    void drawScreen(const std::vector<DrawList>& views, int samples);
    /// False while the driver doesn't know the shaders of all effects yet.
    bool canShowEffects(const Matrix& projection, int samples);
    void draw(const DrawList& view, bool isOnScreen);

    Window& window;
    const NewShaders newShaders;
    std::unique_ptr<GlDevice> device;
    std::optional<double> replaceAt;  ///< real time, after a device was lost
    RenderTexture screen;
    RenderTexture scene;  ///< the 3D picture, while it isn't drawn right on the screen
    VolumePasses volumes;
};

/// Makes the classes and asset kinds of this folder known to content. The program calls it at its start.
void describeRenderClasses();

}  // namespace engine
