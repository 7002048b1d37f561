#pragma once

#include "client/resource/holders/LazyBundleLoadParam.h"

namespace client {

/// Settings for the look of the whole picture.
class ProfileLoadParam : public LazyBundleLoadParam {
public:
    /// Still closed: the renderer has no such settings yet.
    engine::Handle<engine::Asset> volumeProfile() { return first<engine::ClosedAsset>(); }
};

}  // namespace client
