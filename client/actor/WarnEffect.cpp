#include "client/actor/WarnEffect.h"

#include "client/actor/ThingUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "engine/app/Clock.h"

#include <glm/trigonometric.hpp>

#include <cmath>
#include <utility>

namespace client {

void WarnEffect::loadBody() {
    const auto record = std::dynamic_pointer_cast<WarnEffectData>(data());
    if (!record || isDisposed()) return;
    loadState = ready;
    const auto showRing = [&](std::shared_ptr<AtlasImage>& ring, std::int32_t radius,
                              const std::string& atlas, const std::string& sprite) {
        if (!ring) ring = UICreate::createUIAtlasImage(root(), "", "", 0, 0, 2 * radius, 2 * radius);
        ring->setAltas(atlas, sprite);
        ring->setScale(0.012f, 0.012f);
        ring->mainContent()->transform().localEuler({90, 0, 0});
    };
    showRing(outRing, record->outside_r, record->outAtlas, record->outSprite);
    showRing(insideRing, record->inside_r, record->insideAtlas, record->insideSprite);
}

void WarnEffect::frameScript(float deltaTime) {
    ThingPlayer::frameScript(0);
    const auto record = std::dynamic_pointer_cast<WarnEffectData>(data());
    if (!record || isDisposed()) return;
    curAngle -= static_cast<float>(record->spd) * deltaTime;
    if (curAngle < 0) curAngle = 88;
    if (insideRing) {
        const float size = std::cos(glm::radians(curAngle)) * static_cast<float>(record->inside_r) * 2;
        insideRing->SetDimensions(static_cast<std::int32_t>(size), static_cast<std::int32_t>(size));
    }
    if (engine::Clock::getInstance().realSeconds() > record->lastTime)
        ThingUtil::instance().removeThing(std::static_pointer_cast<ThingPlayer>(shared_from_this()));
}

void WarnEffect::clearRes() {
    for (auto* ring : {&outRing, &insideRing})
        if (const auto removedRing = std::exchange(*ring, nullptr)) removedRing->dispose();
    ThingPlayer::clearRes();
}

}  // namespace client
