#include "client/camera/CameraShake.h"
#include "engine/script/BoundClass.h"

#include <optional>

namespace client {

void bindCameraShake(const engine::script::Module& module) {
    using Shake = CameraShake;
    module.bindClass<Shake, engine::Component>("CameraShake")
        .variableWithGetter<&Shake::Instance>("Instance")
        .method<[](Shake& shake, float duration, const engine::Vector3& strength, std::int32_t vibrato,
                   std::optional<float> randomness, std::optional<bool> snapping,
                   std::optional<bool> fadeOut) {
            shake.doCamShake(duration, strength, vibrato, randomness.value_or(90), snapping.value_or(false),
                             fadeOut.value_or(true));
        }>("doCamShake")
        .method<&Shake::killCamShake>("killCamShake")
        .field<&Shake::isTest>("isTest")
        .field<&Shake::duration>("duration")
        .field<&Shake::strength>("strength")
        .field<&Shake::vibrato>("vibrato")
        .field<&Shake::randomness>("randomness")
        .field<&Shake::snapping>("snapping")
        .field<&Shake::fadeOut>("fadeOut");
}

}  // namespace client
