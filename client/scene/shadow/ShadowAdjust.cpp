#include "client/scene/shadow/ShadowAdjust.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "engine/math/Rounding.h"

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
    using engine::truncated;
    MsgUtil::callFunc(EventNames::SHADOW_CAREAM_POS_UPDATE,
                      fmt::format("{},{},{}", truncated(place.x), truncated(place.y), truncated(place.z)));
}

}  // namespace client
