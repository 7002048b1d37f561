#include "engine/render/Graphics.h"

#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/device/Screen.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/render/Quality.h"
#include "engine/render/gl/GlDevice.h"
#include "engine/scene/Frame.h"

#include <algorithm>

namespace engine {
namespace {

Graphics* current = nullptr;

constexpr int screenDepthBits = 24;

/// A camera whose texture was destroyed isn't one that draws on the screen.
bool hasPlace(const Camera& camera) {
    return camera.target || camera.target == Handle<RenderTexture>();
}

}  // namespace

Graphics::Graphics(Window& window) : window(window), screen(1, 1, screenDepthBits) {
    current = this;
    try {
        makeDevice();
    } catch (const Error& error) {
        log::warn("graphics: there will be no picture: {}", error.what());
    }
    Frame::getInstance().at(Moment::drawing, {this, &Graphics::drawFrame});
}

void Graphics::makeDevice() {
    device = std::make_unique<GlDevice>(*window.handle());
    log::plain("graphics: {}", device->name());
}

Graphics::~Graphics() {
    Frame::getInstance().remove(Moment::drawing, {this, &Graphics::drawFrame});
    current = nullptr;
}

Image Graphics::picture() {
    return current && current->device ? current->screen.read() : Image();
}

std::string Graphics::deviceName() {
    return current && current->device ? current->device->name() : "none";
}

void Graphics::drawFrame() {
    if (device && device->isLost()) {
        log::warn("graphics: the device was lost");
        device.reset();
        replaceAt = 0;
    }
    if (!device) replaceDevice();
    if (!device) return;
    const Quality& quality = Quality::getInstance();
    const int samples = std::max(quality.samplesPerPixel, 1);
    screen.resize(Screen::getInstance().width(), Screen::getInstance().height());

    std::vector<Handle<Camera>> bases;
    for (Camera& camera : Camera::all())
        if (!camera.isOverlay && hasPlace(camera)) bases.emplace_back(camera);
    std::ranges::stable_sort(bases, {}, [](const Handle<Camera>& camera) { return camera->depth; });
    // Textures first: what the screen shows of them is then of this frame. Then the screen in one go, since a
    // phone writes the whole picture to its memory whenever it turns to another one.
    for (const Handle<Camera>& base : bases) {
        if (!base->target) continue;
        device->begin(*base->target, samples);
        drawWithOverlays(*base);
        device->finish();
    }
    device->begin(screen, samples);
    device->clear(Colour{0, 0, 0, 1});
    for (const Handle<Camera>& base : bases)
        if (!base->target) drawWithOverlays(*base);
    device->finish();
    device->show(screen, quality.verticalSync);
}

/// What lay on the lost one goes to the new one when it is next drawn. A driver that starts anew may need
/// some seconds until it gives one.
void Graphics::replaceDevice() {
    const double now = Clock::getInstance().realSeconds();
    if (!replaceAt || now < *replaceAt) return;
    try {
        makeDevice();
        replaceAt.reset();
    } catch (const Error&) {
        replaceAt = now + 1;
    }
}

void Graphics::drawWithOverlays(const Camera& base) {
    draw(base, base);
    for (const Handle<Camera>& overlay : base.stack)
        if (overlay && overlay->isLive() && overlay->isOverlay) draw(*overlay, base);
}

void Graphics::draw(const Camera& camera, const Camera& base) {
    const bool isOnScreen = !base.target;
    const bool fills =
        !camera.isOverlay && (camera.clear == Camera::Clear::sky || camera.clear == Camera::Clear::colour);
    if (fills) {
        Colour background = camera.background;
        if (isOnScreen) background.a = 1;
        device->clear(background);
    } else if (camera.clear != Camera::Clear::nothing) {
        device->clear({});
    }
    // A texture may be drawn only once, so it waits for nothing.
    device->draw(DrawList(camera, base), isOnScreen);
}

}  // namespace engine
