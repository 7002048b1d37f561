#include "client/story/HeroHitedBehaviour.h"

#include "client/story/TimeLineUtil.h"
#include "client/ui/models/UIEffect.h"

namespace client {

void HeroHitedBehaviour::onFrame(const engine::ClipTime& /*clip*/) {
    // Each clip starts the effect only once. A pause hides it, and it isn't shown again afterwards.
    if (!hitEffect) {
        hitEffect =
            TimeLineUtil::getInstance().getHitEffect(hitedType == Skill ? "gui_juqing_2" : "gui_juqing_3");
        if (!hitEffect) return;
        hitEffect->setEnable(true);
        hitEffect->setAction(1);  // restarts the effect, because an earlier hit may have played it to its end
    }
    hitEffect->setLocation(hitedEffX, hitedEffY);
}

void HeroHitedBehaviour::onStopped(const engine::ClipTime& /*clip*/) {
    if (hitEffect) hitEffect->setEnable(false);
}

}  // namespace client
