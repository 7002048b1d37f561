#pragma once

#include "client/resource/holders/LazyBundleLoadParam.h"
#include "engine/render/volume/VolumeProfile.h"

namespace client {

/// A loaded volume profile: settings for effects on the whole picture, like bloom and blur.
class ProfileLoadParam : public LazyBundleLoadParam {
public:
    engine::Handle<engine::VolumeProfile> volumeProfile() { return firstAsset<engine::VolumeProfile>(); }
};

}  // namespace client
