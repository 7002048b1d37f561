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

/// Lets numbers and icons rise, and gives them back to their pool at the top. In a pause they hang in the
/// air.
class TextTweenEffect : public engine::Permanent {
public:
    /// Starts at `point` in the sprite's parent. The TextTweenDefine::..._EFFECT_TYPE tells how it flies.
    void beginTween(const engine::Vector3& point, const std::shared_ptr<NumberSprite>& numImg,
                    std::int32_t effectType, float aniSpeed, std::int32_t flip);
    void updateFaceCam();
    /// Removes all of them at once.
    void destroy();

private:
    struct HeadTextStruct {
        std::shared_ptr<NumberSprite> numberEff;
        std::shared_ptr<engine::Tween> rise;
    };
    void onMove(float deltaTime);

    std::vector<HeadTextStruct> proList;  ///< the oldest first
    engine::Rotation camera;              ///< how it was turned at the last step
};

}  // namespace client
