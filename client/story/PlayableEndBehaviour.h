#pragma once

#include "client/story/TimeLineUtil.h"
#include "engine/timeline/ClipBehaviour.h"

#include <utility>

namespace client {

/// Ends the cut-scene.
class PlayableEndBehaviour final : public engine::ClipBehaviour {
public:
    void onFrame(const engine::ClipTime& /*clip*/) override {
        if (!std::exchange(m_FirstFrameHappened, true)) TimeLineUtil::getInstance().StopTimeLine();
    }

private:
    bool m_FirstFrameHappened = false;
};

}  // namespace client
