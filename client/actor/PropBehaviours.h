#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace client {

// Components that move objects without any script.

/// Turns its object all the time, and moves it slowly up and down.
class Floater final : public engine::Component {
public:
    float degreesPerSecond = 15;
    float amplitude = 0.5f;
    float frequency = 1;  ///< at 1, one movement up and down takes two seconds

protected:
    void onStarted() override;
    void onUpdate() override;

private:
    engine::Vector3 posOffset{};
};

/// Makes a flat ring grow and fade out every two seconds. The ring's shader has to use "_Alpha" as opacity.
class GiveValue final : public engine::Component {
public:
    float minSclae = 0;
    float maxSclae = 0;
    float alphaNode = 0.35f;  ///< seconds until the object is fully visible

protected:
    void onUpdate() override;

private:
    float time = 1;
};

}  // namespace client
