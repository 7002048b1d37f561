#pragma once

#include "client/resource/holders/LazyBundleLoadParam.h"
#include "engine/timeline/Timeline.h"

namespace client {

/// A loaded timeline, or the signals of a timeline.
class PlayableLoadParam : public LazyBundleLoadParam {
public:
    engine::Handle<engine::Timeline> playableFile() { return first<engine::Timeline>(); }
    engine::Handle<engine::TimelineSignals> signalAsset() { return first<engine::TimelineSignals>(); }
};

}  // namespace client
