#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {
class Tween;
}

namespace client {

class NumberSprite;

/// Lets numbers and icons rise above actors, and returns them to their pool at the end. While the game is
/// paused, they stop in the air.
class TextTweenEffect : public engine::Permanent {
public:
    /// Lets the sprite rise above `point`, which is relative to the sprite's parent. `effectType` is a
    /// TextTweenDefine::..._EFFECT_TYPE and decides how the sprite flies.
    void beginTween(const engine::Vector3& point, const std::shared_ptr<NumberSprite>& numberSprite,
                    std::int32_t effectType, float aniSpeed, std::int32_t flip);
    void updateFaceCam();
    /// Removes all flying numbers and icons at once.
    void destroy();

private:
    struct HeadTextStruct {
        std::shared_ptr<NumberSprite> numberEff;
        std::shared_ptr<engine::Tween> riseTween;
    };
    void onMove(float deltaTime);

    std::vector<HeadTextStruct> proList;  ///< the oldest first
    engine::Rotation lastCameraRotation;  ///< rotation of the main camera in the previous onMove()
};

}  // namespace client
