#include "client/resource/holders/AudioLoadParam.h"

#include "engine/assets/Bundle.h"

namespace client {

void AudioLoadParam::onAssetsRead() {
    // The last clip before the first template counts.
    for (const auto& asset : _ab->all()) {
        if (dynamic_cast<engine::Template*>(asset.get())) break;
        if (dynamic_cast<engine::ClosedAsset*>(asset.get())) _audioClip = asset;
    }
}

}  // namespace client
