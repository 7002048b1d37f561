#include "client/camera/RoomManager.h"

#include "client/core/ContainerUtil.h"
#include "engine/render/volume/Volume.h"
#include "engine/render/volume/VolumeProfile.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace client {
namespace {

constexpr float fadeTickSeconds = 0.03f;

/// How much the brightness changes in one tick. On a slow phone it is up to three times as much, so that the
/// fade doesn't take much longer there.
float brightnessStepFor(float elapsed) {
    return 0.1f * std::clamp(std::round(elapsed / fadeTickSeconds), 1.0f, 3.0f);
}

}  // namespace

RoomManager& RoomManager::getInstance() {
    static RoomManager& instance = *new RoomManager;
    return instance;
}

/// False if the scene has no object "Global Volume", to which the vignette is added.
bool RoomManager::InitVignette() {
    if (vignetteVolume) return true;
    const auto container = ContainerUtil::getConainer("Global Volume");
    if (!container) return false;
    vignetteVolume = engine::SceneObject::make("VignetteVolume", container).add<engine::Volume>();
    vignetteVolume->profile = engine::VolumeProfile::make();
    engine::VolumeEffect& vignette = vignetteVolume->profile->add(engine::VolumeEffect::Kind::vignette);
    // The centre is so far outside that the vignette covers the whole picture.
    vignette.set("centre", engine::Vector2(-10, -10));
    vignette.set("intensity", 1);
    vignette.set("smoothness", 0.01f);
    return true;
}

void RoomManager::PlayChangeRoomFadeBlackEff(const engine::VoidCallback& callback) {
    fade("PlayChangeRoomFadeBlackEff", 1, {this, &RoomManager::darken}, callback);
}

void RoomManager::PlayChangeRoomFadeWhiteEff(const engine::VoidCallback& callback) {
    fade("PlayChangeRoomFadeWhiteEff", 0, {this, &RoomManager::brighten}, callback);
}

void RoomManager::fade(const char* timerName, float initialBrightness, const TimeFrameItem::OnTick0& onTick,
                       const engine::VoidCallback& callback) {
    stop();
    if (!InitVignette()) return callback();
    fadeCallback = callback;
    vignetteVolume->enabled(true);
    setBrightness(initialBrightness);
    FrameTimerManager::getInstance().add(timerName, fadeTickSeconds, onTick);
}

void RoomManager::setBrightness(float brightness) {
    this->brightness = brightness;
    if (vignetteVolume)
        vignetteVolume->profile->effects()[0]->set("colour",
                                                   engine::Colour{brightness, brightness, brightness, 1});
}

void RoomManager::darken(float elapsed) {
    const float step = brightnessStepFor(elapsed);
    if (brightness >= step) return setBrightness(brightness - step);
    setBrightness(0);
    end();
}

void RoomManager::brighten(float elapsed) {
    if (brightness < 1) return setBrightness(std::min(brightness + brightnessStepFor(elapsed), 1.0f));
    if (vignetteVolume) vignetteVolume->enabled(false);
    end();
}

void RoomManager::end() {
    FrameTimerManager::getInstance().removeCallback({this, &RoomManager::darken});
    FrameTimerManager::getInstance().removeCallback({this, &RoomManager::brighten});
    std::exchange(fadeCallback, nullptr)();
}

void RoomManager::stop() {
    fadeCallback = nullptr;
    end();
    if (vignetteVolume) vignetteVolume->enabled(false);
}

}  // namespace client
