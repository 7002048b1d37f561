#include "client/story/HeroShowBehaviour.h"

#include "client/story/FadeIn.h"
#include "client/story/TimeLineUtil.h"
#include "client/ui/controls/Image.h"

#include <utility>

namespace client {
namespace {

constexpr float portraitMoveSeconds = 0.3f;
constexpr engine::Colour silentHeroColour{0.5f, 0.5f, 0.5f, 1};

}  // namespace

void HeroShowBehaviour::onBeforeFrame(const engine::ClipTime& /*clip*/) {
    if (!trackBinding && heroId != 0) trackBinding = TimeLineUtil::getInstance().getHeroImg(heroId);
}

void HeroShowBehaviour::onFrame(const engine::ClipTime& clip) {
    if (!trackBinding) return;
    if (!std::exchange(m_FirstFrameHappened, true))
        trackBinding->setUrl(TimeLineUtil::getHeroIllusPathByID(heroId));
    trackBinding->depth(depth);
    trackBinding->setScale(showInversion ? -heroScale : heroScale, heroScale);
    trackBinding->color(depth == Up ? engine::Colour() : silentHeroColour);
    trackBinding->alpha(fadeIn && !hasArrived ? fadeInAlpha(startAplha, clip.time, fadeInTime) : 1);
    const float movedFraction = !tweenPos    ? 0
                                : hasArrived ? 1
                                             : static_cast<float>(clip.time) / portraitMoveSeconds;
    const engine::Vector3 position = engine::blend(startPos, endPos, movedFraction);
    trackBinding->setLocation(position.x, position.y);
}

void HeroShowBehaviour::onStopped(const engine::ClipTime& /*clip*/) {
    if (!trackBinding) return;
    hasArrived = true;
    trackBinding->alpha(1);
    if (tweenPos) trackBinding->setLocation(endPos.x, endPos.y);
}

void HeroShowBehaviour::onDestroyed() {
    if (!trackBinding) return;
    TimeLineUtil::getInstance().forgetHeroImg(trackBinding);
    std::exchange(trackBinding, nullptr)->dispose();
}

}  // namespace client
