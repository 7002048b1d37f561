#include "engine/render/Graphics.h"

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

Graphics::Graphics(Window& window) : screen(1, 1, screenDepthBits) {
    current = this;
    try {
        device = std::make_unique<GlDevice>(*window.handle());
        log::plain("graphics: {}", device->name());
    } catch (const Error& error) {
        log::warn("graphics: there will be no picture: {}", error.what());
    }
    Frame::getInstance().at(Moment::drawing, {this, &Graphics::drawFrame});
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
    if (!device) return;
    if (device->isLost()) {
        log::warn("graphics: the device is lost, so there will be no picture any more");
        device.reset();
        return;
    }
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

void Graphics::drawWithOverlays(const Camera& base) {
    draw(base, !base.target);
    for (const Handle<Camera>& overlay : base.stack)
        if (overlay && overlay->isLive() && overlay->isOverlay) draw(*overlay, !base.target);
}

void Graphics::draw(const Camera& camera, bool isOnScreen) {
    const bool fills =
        !camera.isOverlay && (camera.clear == Camera::Clear::sky || camera.clear == Camera::Clear::colour);
    if (fills) {
        Colour background = camera.background;
        if (isOnScreen) background.a = 1;
        device->clear(background);
    } else if (camera.clear != Camera::Clear::nothing) {
        device->clear({});
    }
    device->draw(DrawList(camera));
}

}  // namespace engine
