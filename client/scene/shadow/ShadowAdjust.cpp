#include "client/scene/shadow/ShadowAdjust.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"

#include <fmt/format.h>
#include <glm/trigonometric.hpp>

#include <cmath>
#include <utility>

namespace client {

void ShadowAdjust::onUpdate() {
    if (!std::exchange(canAdjust, false)) return;
    const float a = glm::radians(angle1);
    const float b = glm::radians(angle2);
    const engine::Vector3 place(r * std::sin(a) * std::cos(b), r * std::sin(b),
                                r * std::cos(a) * std::cos(b));
    transform().localPosition(place);
    if (target) transform().lookAt(target->transform().position());
    MsgUtil::callFunc(
        OtherEvents::SHADOW_CAREAM_POS_UPDATE,
        fmt::format("{:.0f},{:.0f},{:.0f}", std::trunc(place.x), std::trunc(place.y), std::trunc(place.z)));
}

}  // namespace client
