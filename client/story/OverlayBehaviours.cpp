#include "client/story/OverlayBehaviours.h"

#include "client/story/TimeLineUtil.h"
#include "engine/math/Blend.h"

#include <utility>

namespace client {

void OverlayBehaviour::onFrame(const engine::ClipTime& clip) {
    trackBinding = TimeLineUtil::getInstance().component<engine::Widget>(widgetName);
    if (!trackBinding) return;
    trackBinding->object().shown(true);
    updateColour(*trackBinding, clip);
}

void OverlayBehaviour::onStopped(const engine::ClipTime& /*clip*/) {
    if (trackBinding) trackBinding->object().shown(false);
}

void ShowBlackBehaviour::updateColour(engine::Widget& widget, const engine::ClipTime& clip) {
    const auto time = static_cast<float>(clip.time);
    if (time >= blendTime) return widget.alpha(1);
    const float addedAlpha = (1 - startAplha) * time / blendTime;
    widget.alpha(addedAlpha > 0.9f ? 1 : startAplha + addedAlpha);
}

void ShowRedBehaviour::updateColour(engine::Widget& widget, const engine::ClipTime& clip) {
    constexpr float blendTime = 0.3f;
    if (!std::exchange(m_FirstFrameHappened, true)) startTime = clip.time;
    const float targetAlpha = isAdd ? 1 : 0.5f;
    blendAplha += static_cast<float>(clip.time - startTime) / blendTime * (targetAlpha - blendAplha);
    if (isAdd ? blendAplha >= 0.99f : blendAplha <= targetAlpha) {
        blendAplha = targetAlpha;
        startTime = clip.time;
        isAdd = !isAdd;
    }
    widget.alpha(blendAplha);
}

void ShowWhiteBehaviour::updateColour(engine::Widget& widget, const engine::ClipTime& clip) {
    constexpr engine::Colour dark{startColor.r, startColor.g, startColor.b, 1};
    constexpr engine::Colour white{1, 1, 1, 0.8f}, transparentWhite{1, 1, 1, 0};
    const double blendTime = clip.duration / 2;
    const auto blendProgress = static_cast<float>(clip.time / blendTime);
    if (clip.time >= blendTime + 0.1)
        widget.colour(engine::blend(white, transparentWhite, blendProgress - 1));
    else if (clip.time >= blendTime)
        widget.colour(white);
    else if (clip.time > blendTime - 0.2)
        widget.colour(dark);
    else
        widget.colour(engine::blend(startColor, dark, blendProgress));
}

void ShowWhiteBehaviour::onStopped(const engine::ClipTime& clip) {
    if (trackBinding) trackBinding->colour(startColor);
    OverlayBehaviour::onStopped(clip);
}

}  // namespace client
