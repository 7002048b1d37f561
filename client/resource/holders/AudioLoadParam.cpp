#include "client/resource/holders/AudioLoadParam.h"

#include "engine/assets/Bundle.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/SceneObject.h"

namespace client {

void AudioLoadParam::onAssetsLoaded() {
    for (const auto& asset : _ab->all()) {
        if (const auto* templateAsset = dynamic_cast<engine::Template*>(asset.get())) {
            // If the bundle has a template, the clip is that of its AudioSource.
            const auto source = templateAsset->object().get<engine::AudioSource>();
            _audioClip = source ? source->clip() : nullptr;
            return;
        }
        if (auto* clip = dynamic_cast<engine::AudioClip*>(asset.get())) _audioClip = clip;
    }
}

}  // namespace client
