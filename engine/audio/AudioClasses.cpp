#include "engine/audio/AudioClasses.h"

#include "engine/assets/AssetKind.h"
#include "engine/audio/AudioMembers.h"
#include "engine/core/Class.h"

namespace engine {

void registerAudioClasses() {
    AssetKind::add({.name = "audioClip",
                    .fileExtensions = ".ogg .wav",
                    .read = &AudioClip::read,
                    .canReadOnAnyThread = true});

    describe<AudioBehaviour, Component>("AudioBehaviour");
    describe<AudioSource, AudioBehaviour>("AudioSource").members(audioSourceMembers());
    describe<AudioListener, AudioBehaviour>("AudioListener");
}

}  // namespace engine
