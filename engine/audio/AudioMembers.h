#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/core/Members.h"

namespace engine {

consteval auto audioSourceMembers() {
    return Members<AudioSource>()
        .property<Handle<AudioClip>, &AudioSource::clip, &AudioSource::clip>("clip")
        .property<float, &AudioSource::volume, &AudioSource::volume>("volume")
        .property<bool, &AudioSource::isMute, &AudioSource::isMute>("isMute")
        .property<float, &AudioSource::pitch, &AudioSource::pitch>("pitch")
        .property<bool, &AudioSource::isLooping, &AudioSource::isLooping>("isLooping");
}

}  // namespace engine
