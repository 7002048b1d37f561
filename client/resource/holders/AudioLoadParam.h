#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/audio/AudioClip.h"

namespace client {

/// A loaded sound.
class AudioLoadParam : public BundleLoadParam {
public:
    AudioLoadParam() : BundleLoadParam(CopyToLocalFolder::always) {}

    const engine::Handle<engine::AudioClip>& audioClip() const { return _audioClip; }

protected:
    void onAssetsLoaded() override;

private:
    engine::Handle<engine::AudioClip> _audioClip;
};

}  // namespace client
