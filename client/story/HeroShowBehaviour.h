#pragma once

#include "engine/math/Vector.h"
#include "engine/timeline/ClipBehaviour.h"

#include <cstdint>
#include <memory>

namespace client {

class Image;

/// Shows the portrait of a hero, which stays after the clip until another one hides it.
class HeroShowBehaviour final : public engine::ClipBehaviour {
public:
    enum ShowDepth : std::int32_t {
        Down = 3,  ///< behind the others and grey, while somebody else speaks
        Up = 4
    };

    std::int32_t heroId = 0;  ///< 0 shows none
    float heroScale = 1;
    std::int32_t depth = Up;
    engine::Vector3 startPos;
    bool tweenPos = false;  ///< the portrait moves on to endPos
    engine::Vector3 endPos;
    bool fadeIn = false;
    float startAplha = 0.5f;
    float fadeInTime = 0;        ///< seconds
    bool showInversion = false;  ///< mirrored

    void onPrepare(const engine::ClipTime& clip) override;
    void onProcess(const engine::ClipTime& clip) override;
    void onStopped(const engine::ClipTime& clip) override;
    void onDestroyed() override;

private:
    std::shared_ptr<Image> trackBinding;
    bool m_FirstFrameHappened = false;
    bool hasArrived = false;  ///< a pause has moved it to its end, so it doesn't come in again
};

}  // namespace client
