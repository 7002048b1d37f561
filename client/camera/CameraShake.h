#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <memory>

namespace engine {
class Tween;
}

namespace client {

/// Shakes the main camera by moving its parent object "camRoot2", which returns to its local position 0 at
/// the end. A new shake ends the previous one. Main thread only.
///
///     if (const auto shake = CameraShake::Instance()) shake->doCamShake(0.5f, {0, 1, 0}, 20);
class CameraShake : public engine::Component {
public:
    /// Null while the scene has no object "camRoot2".
    static engine::Handle<CameraShake> Instance();

    /// The arguments are explained at engine::Shake.
    void doCamShake(float duration, const engine::Vector3& strength, std::int32_t vibrato,
                    float randomness = 90, bool snapping = false, bool fadeOut = true);
    void killCamShake();

    // For tests: if isTest is true, the camera shakes with these values whenever this component is enabled.
    bool isTest = false;
    float duration = 1;
    engine::Vector3 strength{0, 1, 0};
    std::int32_t vibrato = 20;
    float randomness = 90;
    bool snapping = false;
    bool fadeOut = true;

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    void onShakeEnd();

    std::shared_ptr<engine::Tween> _tw;
};

}  // namespace client
