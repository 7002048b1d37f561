#include "client/story/HeroHitedBehaviour.h"

#include "client/story/TimeLineUtil.h"
#include "client/ui/models/UIEffect.h"

namespace client {

void HeroHitedBehaviour::onProcess(const engine::ClipTime& /*clip*/) {
    // Only once for each clip: after a pause, which hides the effect, the hit isn't shown again.
    if (!hitEffect) {
        hitEffect =
            TimeLineUtil::getInstance().getHitEffect(hitedType == Skill ? "gui_juqing_2" : "gui_juqing_3");
        if (!hitEffect) return;
        hitEffect->setEnable(true);
        hitEffect->setAction(1);  // an earlier hit may have played it to its end
    }
    hitEffect->setLocation(hitedEffX, hitedEffY);
}

void HeroHitedBehaviour::onStopped(const engine::ClipTime& /*clip*/) {
    if (hitEffect) hitEffect->setEnable(false);
}

}  // namespace client
