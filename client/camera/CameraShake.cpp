#include "client/camera/CameraShake.h"

#include "client/core/ContainerUtil.h"
#include "engine/scene/SceneObject.h"
#include "engine/tween/Tween.h"

namespace client {

engine::Handle<CameraShake> CameraShake::Instance() {
    const auto pivot = ContainerUtil::getConainer("camRoot2");
    return pivot ? engine::Handle<CameraShake>(pivot->getOrAdd<CameraShake>()) : nullptr;
}

void CameraShake::doCamShake(float duration, const engine::Vector3& strength, std::int32_t vibrato,
                             float randomness, bool snapping, bool fadeOut) {
    isTest = false;
    killCamShake();
    _tw = engine::Tween::shake(object(), {.duration = duration,
                                          .strength = strength,
                                          .count = vibrato,
                                          .randomness = randomness,
                                          .snapsToWholeUnits = snapping,
                                          .fadesOut = fadeOut});
    _tw->onEnd = {this, &CameraShake::onShakeEnd};
}

void CameraShake::killCamShake() {
    if (_tw) engine::Tween::finishAll(object());
}

void CameraShake::onShakeEnd() {
    transform().localPosition({});
    _tw = nullptr;
}

void CameraShake::onEnabled() {
    if (!isTest) return;
    doCamShake(duration, strength, vibrato, randomness, snapping, fadeOut);
    isTest = true;
}

void CameraShake::onDisabled() {
    if (isTest) killCamShake();
}

}  // namespace client
