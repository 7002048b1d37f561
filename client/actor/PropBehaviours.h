#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace client {

// What things in scenes and models do by themselves.

/// Turns and bobs up and down.
class Floater final : public engine::Component {
public:
    float degreesPerSecond = 15;
    float amplitude = 0.5f;
    float frequency = 1;  ///< half waves per second

protected:
    void onStarted() override;
    void onUpdate() override;

private:
    engine::Vector3 posOffset{};
};

/// A flat ring that grows and fades, every two seconds. Its material reads "_Alpha".
class GiveValue final : public engine::Component {
public:
    float minSclae = 0;
    float maxSclae = 0;
    float alphaNode = 0.35f;  ///< seconds until it is fully there

protected:
    void onUpdate() override;

private:
    float time = 1;
};

}  // namespace client
