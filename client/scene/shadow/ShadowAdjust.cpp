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
    const float azimuth = glm::radians(angle1);
    const float elevation = glm::radians(angle2);
    const engine::Vector3 newPosition(r * std::sin(azimuth) * std::cos(elevation), r * std::sin(elevation),
                                      r * std::cos(azimuth) * std::cos(elevation));
    transform().localPosition(newPosition);
    if (target) transform().lookAt(target->transform().position());
    using engine::truncated;
    MsgUtil::callFunc(EventNames::SHADOW_CAREAM_POS_UPDATE,
                      fmt::format("{},{},{}", truncated(newPosition.x), truncated(newPosition.y),
                                  truncated(newPosition.z)));
}

}  // namespace client
