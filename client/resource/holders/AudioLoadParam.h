#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/assets/Asset.h"

namespace client {

/// A sound.
class AudioLoadParam : public BundleLoadParam {
public:
    AudioLoadParam() : BundleLoadParam(LocalCopy::always) {}

    /// Still closed: the engine has no sound yet.
    const engine::Handle<engine::Asset>& audioClip() const { return _audioClip; }

protected:
    void onAssetsRead() override;

private:
    engine::Handle<engine::Asset> _audioClip;
};

}  // namespace client
