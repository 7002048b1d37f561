#pragma once

#include "engine/math/Vector.h"
#include "engine/timeline/ClipBehaviour.h"

#include <cstdint>
#include <memory>

namespace client {

class Image;

/// Shows the portrait of a hero in the story window. It stays there until another clip hides it or the
/// cut-scene ends.
class HeroShowBehaviour final : public engine::ClipBehaviour {
public:
    enum ShowDepth : std::int32_t {
        Down = 3,  ///< behind the other portraits and grey, while another hero speaks
        Up = 4
    };

    std::int32_t heroId = 0;  ///< 0: no portrait is shown
    float heroScale = 1;
    std::int32_t depth = Up;
    engine::Vector3 startPos;
    bool tweenPos = false;  ///< the portrait moves from startPos to endPos
    engine::Vector3 endPos;
    bool fadeIn = false;
    float startAplha = 0.5f;
    float fadeInTime = 0;        ///< seconds
    bool showInversion = false;  ///< the portrait is mirrored

    void onBeforeFrame(const engine::ClipTime& clip) override;
    void onFrame(const engine::ClipTime& clip) override;
    void onStopped(const engine::ClipTime& clip) override;
    void onDestroyed() override;

private:
    std::shared_ptr<Image> trackBinding;
    bool m_FirstFrameHappened = false;
    /// True when the portrait has reached its final position and opacity. If the clip continues after a
    /// pause, the portrait doesn't move or fade in again.
    bool hasArrived = false;
};

}  // namespace client
