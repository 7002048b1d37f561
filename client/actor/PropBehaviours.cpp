#include "client/actor/PropBehaviours.h"

#include "engine/app/Clock.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace client {

void Floater::onStarted() {
    posOffset = transform().position();
}

void Floater::onUpdate() {
    const engine::Clock& clock = engine::Clock::getInstance();
    transform().turnAround(transform().position(), engine::axis::up, degreesPerSecond * clock.frameTime());
    const float wave = std::sin(clock.gameTime() * std::numbers::pi_v<float> * frequency);
    transform().position(posOffset + engine::Vector3(0, wave * amplitude, 0));
}

void GiveValue::onUpdate() {
    constexpr float cycleSeconds = 2;
    time += engine::Clock::getInstance().frameTime();
    const float size = minSclae + time * (maxSclae - minSclae) / cycleSeconds;
    transform().localScale({size, size, 1});
    const float alpha =
        time < alphaNode ? time / alphaNode : (cycleSeconds - time) / (cycleSeconds - alphaNode);
    const float clampedAlpha = std::clamp(alpha, 0.0f, 1.0f);
    const auto renderer = object().get<engine::Renderer>();
    if (const auto material = renderer ? renderer->material() : nullptr)
        material->set("_Alpha", clampedAlpha * clampedAlpha * (3 - 2 * clampedAlpha));
    if (time > cycleSeconds) time = 0;
}

}  // namespace client
