#pragma once

#include "client/resource/holders/LazyBundleLoadParam.h"
#include "engine/timeline/Timeline.h"

namespace client {

/// A loaded timeline, or the signals of a timeline.
class PlayableLoadParam : public LazyBundleLoadParam {
public:
    engine::Handle<engine::Timeline> playableFile() { return firstAsset<engine::Timeline>(); }
    engine::Handle<engine::TimelineSignals> signalAsset() { return firstAsset<engine::TimelineSignals>(); }
};

}  // namespace client
