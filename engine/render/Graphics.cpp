#include "engine/render/Graphics.h"

#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/render/Quality.h"
#include "engine/render/gl/GlDevice.h"
#include "engine/scene/Frame.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>
#include <vector>

namespace engine {
namespace {

Graphics* currentGraphics = nullptr;

constexpr int screenDepthBits = 24;

/// False for a camera whose target texture was destroyed. Such a camera must not draw to the screen instead.
bool hasValidTarget(const Camera& camera) {
    return camera.target || camera.target == Handle<RenderTexture>();
}

void addViews(const Camera& base, std::vector<DrawList>& views) {
    views.emplace_back(base, base);
    for (const Handle<Camera>& overlay : base.stack)
        if (overlay && overlay->isLive() && overlay->isOverlay) views.emplace_back(*overlay, base);
}

bool isUserInterface(const DrawList& view) {
    return view.camera.isOverlay && view.camera.object().tag() == "UICamera";
}

bool fillsBackground(const Camera& camera) {
    return !camera.isOverlay && (camera.clear == Camera::Clear::sky || camera.clear == Camera::Clear::colour);
}

/// A black view needs no visual effects and no scaling.
bool isBlack(const DrawList& view) {
    const Camera& camera = view.camera;
    const Colour& background = camera.background;
    const bool hasBlackBackground =
        camera.clear == Camera::Clear::colour && std::max({background.r, background.g, background.b}) <= 0;
    return view.items().empty() && (!fillsBackground(camera) || hasBlackBackground);
}

}  // namespace

Graphics::Graphics(Window& window, ShaderCompilation shaderCompilation)
    : window(window),
      shaderCompilation(shaderCompilation),
      screenTexture(1, 1, screenDepthBits),
      sceneTexture(1, 1, screenDepthBits) {
    currentGraphics = this;
    try {
        makeDevice();
    } catch (const Error& error) {
        log::warn("graphics: there will be no picture: {}", error.what());
    }
    Frame::getInstance().addCallback(FrameMoment::drawing, {this, &Graphics::drawFrame});
}

void Graphics::makeDevice() {
    device = std::make_unique<GlDevice>(*window.handle());
    log::info("graphics: {}", deviceInfo().graphicsName);
    if (shaderCompilation == ShaderCompilation::delaysModels) device->startBackgroundCompiler();
}

Graphics::~Graphics() {
    Frame::getInstance().removeCallback(FrameMoment::drawing, {this, &Graphics::drawFrame});
    currentGraphics = nullptr;
}

Image Graphics::latestFrame() {
    return currentGraphics && currentGraphics->device && !currentGraphics->screenTexture.isBlank()
               ? currentGraphics->screenTexture.read()
               : Image();
}

bool Graphics::isPictureComplete() {
    return !currentGraphics || !currentGraphics->device || currentGraphics->device->isPictureComplete();
}

void Graphics::drawFrame() {
    if (device && device->isLost()) {
        log::warn("graphics: the device was lost");
        device.reset();
        nextDeviceRetryTime = 0;
    }
    if (!device) replaceDevice();
    if (!device || std::exchange(skipsNextFrame, false)) return;
    const Quality& quality = Quality::getInstance();
    const int samples = std::max(quality.samplesPerPixel, 1);
    screenTexture.resize(Screen::getInstance().width(), Screen::getInstance().height());

    std::vector<Handle<Camera>> baseCameras;
    for (Camera& camera : Camera::all())
        if (!camera.isOverlay && hasValidTarget(camera)) baseCameras.emplace_back(camera);
    std::ranges::stable_sort(baseCameras, {}, [](const Handle<Camera>& camera) { return camera->depth; });
    // Cameras that draw to a texture come first, so that the screen shows these textures as they are in this
    // frame. Then everything on the screen is drawn without a break: whenever a phone changes to another
    // target, it writes the whole picture to memory, which takes time.
    std::vector<DrawList> screenViews;
    for (const Handle<Camera>& base : baseCameras) {
        if (!base->target) continue;
        std::vector<DrawList> views;
        addViews(*base, views);
        device->begin(*base->target, samples);
        for (const DrawList& view : views) draw(view, false);
        device->finish();
    }
    for (const Handle<Camera>& base : baseCameras)
        if (!base->target) addViews(*base, screenViews);
    drawScreen(screenViews, samples);
    device->show(screenTexture, quality.verticalSync);
}

/// Draws the 3D picture, and the user interface on top. All views before the first one of the user interface
/// belong to the 3D picture. If this picture has effects, like a blur, or a render scale other than 1, it is
/// drawn to a texture first and then copied to the screen.
void Graphics::drawScreen(const std::vector<DrawList>& views, int samples) {
    // Scripts can set any scale. 0 or less counts as 1.
    const float requestedScale = Quality::getInstance().renderScale;
    const float scale = requestedScale > 0 ? std::clamp(requestedScale, 0.1f, 2.0f) : 1;
    const bool hasEffects = volumePasses.collectEffects();
    auto nextView = views.begin();
    const auto firstInterfaceView = std::find_if(nextView, views.end(), isUserInterface);
    const bool needsSceneTexture =
        (hasEffects || scale != 1) && !std::all_of(nextView, firstInterfaceView, isBlack);
    bool usesSceneTexture = false;
    if (needsSceneTexture) {
        const auto scaled = [&](int side) { return static_cast<int>(std::lround(side * scale)); };
        sceneTexture.resize(scaled(screenTexture.width()), scaled(screenTexture.height()));
        usesSceneTexture = canShowEffects(std::prev(firstInterfaceView)->camera.projectionMatrix(), samples);
    } else {
        sceneTexture.release();
    }
    if (usesSceneTexture) {
        device->begin(sceneTexture, samples);
        device->clear(Colour{0, 0, 0, 1});
        for (; nextView != firstInterfaceView; ++nextView) draw(*nextView, true);
        device->finish(volumePasses.needsDepth());
        volumePasses.prepareEffects(*device, sceneTexture,
                                    std::prev(firstInterfaceView)->camera.projectionMatrix());
    }
    device->beginScreen(screenTexture, samples, keepsLatestFrame);
    device->clear(Colour{0, 0, 0, 1});
    if (usesSceneTexture) volumePasses.drawWithEffects(*device, sceneTexture);
    for (; nextView != views.end(); ++nextView) draw(*nextView, true);
    device->finish(false);
}

/// Returns false while the driver still has to compile a shader for the current effects on the 3D picture. To
/// find out, this runs all passes of the effects without drawing anything.
bool Graphics::canShowEffects(const Matrix& projection, int samples) {
    if (volumePasses.areShadersCompiled()) return true;
    device->startDryRun();
    device->begin(sceneTexture, samples);
    device->finish();
    volumePasses.prepareEffects(*device, sceneTexture, projection);
    device->beginScreen(screenTexture, samples, keepsLatestFrame);
    volumePasses.drawWithEffects(*device, sceneTexture);
    device->finish();
    return volumePasses.areShadersCompiled(device->endDryRun());
}

/// Tries once a second to create a new device, because a driver that restarts may need some seconds.
void Graphics::replaceDevice() {
    const double now = Clock::getInstance().realSeconds();
    if (!nextDeviceRetryTime || now < *nextDeviceRetryTime) return;
    try {
        makeDevice();
        nextDeviceRetryTime.reset();
    } catch (const Error&) {
        nextDeviceRetryTime = now + 1;
    }
}

void Graphics::draw(const DrawList& view, bool drawsToScreen) {
    const Camera& camera = view.camera;
    if (fillsBackground(camera)) {
        Colour background = camera.background;
        if (drawsToScreen) background.a = 1;
        device->clear(background);
    } else if (camera.clear != Camera::Clear::nothing) {
        device->clear({});
    }
    // On the screen, models may be missing until their textures and shaders are ready. But some render
    // textures are drawn only once, so they must show all models at once.
    device->draw(view, drawsToScreen);
}

}  // namespace engine
