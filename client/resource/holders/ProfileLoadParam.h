#pragma once

#include "client/resource/holders/LazyBundleLoadParam.h"
#include "engine/render/volume/VolumeProfile.h"

namespace client {

/// Settings for the look of the whole picture.
class ProfileLoadParam : public LazyBundleLoadParam {
public:
    engine::Handle<engine::VolumeProfile> volumeProfile() { return first<engine::VolumeProfile>(); }
};

}  // namespace client
