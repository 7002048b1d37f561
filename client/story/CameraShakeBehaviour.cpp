#include "client/story/CameraShakeBehaviour.h"

#include "client/core/ContainerUtil.h"
#include "engine/core/Random.h"

#include <utility>

namespace client {

void CameraShakeBehaviour::onFrame(const engine::ClipTime& clip) {
    if (clip.time > 0.9 * clip.duration) return onStopped(clip);
    if (!isShaking) {
        trackBinding = ContainerUtil::getConainer("Camera");
        if (!trackBinding) return;
        isShaking = true;
        if (shakingClipCount++ == 0) defaultPos = trackBinding->transform().localPosition();
    }
    if (!trackBinding) return;
    const auto randomOffset = [this] {
        return engine::random::real(0, 1) * static_cast<float>(shakeLevel) - 1;
    };
    const float x = randomOffset(), y = randomOffset();
    trackBinding->transform().localPosition({x, y, defaultPos.z});
}

void CameraShakeBehaviour::onStopped(const engine::ClipTime& /*clip*/) {
    if (!std::exchange(isShaking, false)) return;
    --shakingClipCount;
    if (trackBinding) trackBinding->transform().localPosition(defaultPos);
}

}  // namespace client
