#pragma once

#include "engine/core/Handle.h"
#include "engine/render/RenderTexture.h"

#include <memory>
#include <string>

namespace engine {

class Camera;
class GlDevice;
class Window;

/// Draws every frame of the game into its window, for as long as it lives. When there is no graphics device,
/// or it is lost, one line in the log tells so and the game goes on without a picture. One at a time; main
/// thread only.
class Graphics : public Tracked {
public:
    /// The window must outlive it.
    explicit Graphics(Window& window);
    ~Graphics() override;

    /// What the screen shows, as large as the window: the latest frame. 0 x 0 when nothing was drawn.
    static Image picture();

    /// As the driver calls it; "none" without one.
    static std::string deviceName();

private:
    void drawFrame();
    void drawWithOverlays(const Camera& base);
    void draw(const Camera& camera, bool isOnScreen);

    std::unique_ptr<GlDevice> device;
    RenderTexture screen;
};

/// Makes the classes and asset kinds of this folder known to content. The program calls it at its start.
void describeRenderClasses();

}  // namespace engine
