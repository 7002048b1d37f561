#pragma once

#include "client/resource/holders/LazyBundleLoadParam.h"

namespace client {

/// A timeline, or the signals of one.
class PlayableLoadParam : public LazyBundleLoadParam {
public:
    // Still closed, so nobody can tell which of the two it is: the engine has no timelines yet.
    engine::Handle<engine::Asset> playableFile() { return first<engine::ClosedAsset>(); }
    engine::Handle<engine::Asset> signalAsset() { return first<engine::ClosedAsset>(); }
};

}  // namespace client
