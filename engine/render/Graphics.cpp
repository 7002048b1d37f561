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

Graphics* current = nullptr;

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

bool fills(const Camera& camera) {
    return !camera.isOverlay && (camera.clear == Camera::Clear::sky || camera.clear == Camera::Clear::colour);
}

/// A black view needs no visual effects and no scaling.
bool isBlack(const DrawList& view) {
    const Camera& camera = view.camera;
    const Colour& background = camera.background;
    const bool hasBlackBackground =
        camera.clear == Camera::Clear::colour && std::max({background.r, background.g, background.b}) <= 0;
    return view.items().empty() && (!fills(camera) || hasBlackBackground);
}

}  // namespace

Graphics::Graphics(Window& window, ShaderCompilation shaderCompilation)
    : window(window),
      shaderCompilation(shaderCompilation),
      screen(1, 1, screenDepthBits),
      scene(1, 1, screenDepthBits) {
    current = this;
    try {
        makeDevice();
    } catch (const Error& error) {
        log::warn("graphics: there will be no picture: {}", error.what());
    }
    Frame::getInstance().at(FrameMoment::drawing, {this, &Graphics::drawFrame});
}

void Graphics::makeDevice() {
    device = std::make_unique<GlDevice>(*window.handle());
    log::plain("graphics: {}", deviceInfo().graphicsName);
    if (shaderCompilation == ShaderCompilation::delaysModels) device->startBackgroundCompiler();
}

Graphics::~Graphics() {
    Frame::getInstance().remove(FrameMoment::drawing, {this, &Graphics::drawFrame});
    current = nullptr;
}

Image Graphics::picture() {
    return current && current->device && !current->screen.isBlank() ? current->screen.read() : Image();
}

bool Graphics::isPictureComplete() {
    return !current || !current->device || current->device->isPictureComplete();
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
    screen.resize(Screen::getInstance().width(), Screen::getInstance().height());

    std::vector<Handle<Camera>> bases;
    for (Camera& camera : Camera::all())
        if (!camera.isOverlay && hasValidTarget(camera)) bases.emplace_back(camera);
    std::ranges::stable_sort(bases, {}, [](const Handle<Camera>& camera) { return camera->depth; });
    // Cameras that draw to a texture come first, so that the screen shows these textures as they are in this
    // frame. Then everything on the screen is drawn without a break: whenever a phone changes to another
    // target, it writes the whole picture to memory, which takes time.
    std::vector<DrawList> screenViews;
    for (const Handle<Camera>& base : bases) {
        if (!base->target) continue;
        std::vector<DrawList> views;
        addViews(*base, views);
        device->begin(*base->target, samples);
        for (const DrawList& view : views) draw(view, false);
        device->finish();
    }
    for (const Handle<Camera>& base : bases)
        if (!base->target) addViews(*base, screenViews);
    drawScreen(screenViews, samples);
    device->show(screen, quality.verticalSync);
}

/// Draws the 3D picture, and the user interface on top. All views before the first one of the user interface
/// belong to the 3D picture. If this picture has effects, like a blur, or a render scale other than 1, it is
/// drawn to a texture first and then copied to the screen.
void Graphics::drawScreen(const std::vector<DrawList>& views, int samples) {
    // Scripts can set any scale. 0 or less counts as 1.
    const float wanted = Quality::getInstance().renderScale;
    const float scale = wanted > 0 ? std::clamp(wanted, 0.1f, 2.0f) : 1;
    const bool hasEffects = volumes.collectEffects();
    auto next = views.begin();
    const auto interface = std::find_if(next, views.end(), isUserInterface);
    const bool needsSceneTexture = (hasEffects || scale != 1) && !std::all_of(next, interface, isBlack);
    bool usesSceneTexture = false;
    if (needsSceneTexture) {
        const auto scaled = [&](int side) { return static_cast<int>(std::lround(side * scale)); };
        scene.resize(scaled(screen.width()), scaled(screen.height()));
        usesSceneTexture = canShowEffects(std::prev(interface)->camera.projection(), samples);
    } else {
        scene.release();
    }
    if (usesSceneTexture) {
        device->begin(scene, samples);
        device->clear(Colour{0, 0, 0, 1});
        for (; next != interface; ++next) draw(*next, true);
        device->finish(volumes.needsDepth());
        volumes.prepare(*device, scene, std::prev(interface)->camera.projection());
    }
    device->beginScreen(screen, samples, keepsLatestFrame);
    device->clear(Colour{0, 0, 0, 1});
    if (usesSceneTexture) volumes.cover(*device, scene);
    for (; next != views.end(); ++next) draw(*next, true);
    device->finish(false);
}

/// Returns false while the driver still has to compile a shader for the current effects on the 3D picture. To
/// find out, this runs all passes of the effects without drawing anything.
bool Graphics::canShowEffects(const Matrix& projection, int samples) {
    if (volumes.areShadersCompiled()) return true;
    device->startDryRun();
    device->begin(scene, samples);
    device->finish();
    volumes.prepare(*device, scene, projection);
    device->beginScreen(screen, samples, keepsLatestFrame);
    volumes.cover(*device, scene);
    device->finish();
    return volumes.areShadersCompiled(device->endDryRun());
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
    if (fills(camera)) {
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
