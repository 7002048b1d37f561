#include "engine/audio/AudioMembers.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

#include <optional>

namespace engine {

void bindAudioBehaviour(const script::Module& module) {
    module.bindClass<AudioBehaviour, Component>("AudioBehaviour");
}

void bindAudioSource(const script::Module& module) {
    module.bindClass<AudioSource, AudioBehaviour>("AudioSource")
        .members(audioSourceMembers())
        .method<[](AudioSource& source, std::optional<float> delay) { source.play(delay.value_or(0)); }>(
            "play")
        .method<&AudioSource::pause>("pause")
        .method<&AudioSource::resume>("resume")
        .method<&AudioSource::stop>("stop")
        .getter<&AudioSource::isPlaying>("isPlaying")
        .method<&AudioSource::fadesWithDistance>("fadesWithDistance")
        .getter<&AudioSource::smallestDistance>("smallestDistance")
        .getter<&AudioSource::largestDistance>("largestDistance");
}

void bindAudioClip(const script::Module& module) {
    module.bindClass<AudioClip, Tracked>("AudioClip")
        .getter<[](const AudioClip& clip) { return clip.name(); }>("name")
        .getter<&AudioClip::frames>("frames")
        .getter<&AudioClip::channels>("channels")
        .getter<&AudioClip::sampleRate>("rate")
        .getter<&AudioClip::length>("length")
        .method<[](AudioClip& clip) { clip.destroy(); }>("destroy");
}

}  // namespace engine
