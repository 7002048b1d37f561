#include "engine/audio/AudioSource.h"

#include "engine/audio/AudioOutput.h"
#include "engine/audio/Voice.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace engine {
namespace {

float finiteOr(float value, float fallback) {
    return std::isfinite(value) ? value : fallback;
}

std::vector<Handle<AudioListener>>& listeners() {
    static auto& list = *new std::vector<Handle<AudioListener>>;
    return list;
}

}  // namespace

void AudioSource::clip(Handle<AudioClip> clip) {
    if (clip == ownClip) return;
    stop();
    ownClip = clip;
}

void AudioSource::volume(float volume) {
    ownVolume = std::clamp(finiteOr(volume, 0), 0.0f, 1.0f);
}

void AudioSource::pitch(float pitch) {
    ownPitch = std::max(finiteOr(pitch, 1), 0.0f);
}

void AudioSource::play(float delay) {
    stop();
    if (!ownClip || isDestroyed()) return;
    AudioOutput& output = AudioOutput::getInstance();
    voice = std::make_shared<Voice>(ownClip->sound, finiteOr(delay, 0) + output.unmixedSeconds());
    output.addSource(*this);
}

void AudioSource::pause() {
    if (voice) isPaused = true;
}

void AudioSource::stop() {
    voice = nullptr;
    isPaused = false;
}

void AudioSource::fadesWithDistance(float smallest, float largest) {
    isPositional = true;
    ownSmallestDistance = std::max(finiteOr(smallest, 0), 0.0f);
    ownLargestDistance = std::max(finiteOr(largest, 0), ownSmallestDistance);
}

VoiceSettings AudioSource::voiceSettings(const Transform* listener) const {
    const float loudness = mute || !isLive() ? 0 : ownVolume;
    VoiceSettings settings{loudness, loudness, ownPitch, looping, isPaused};
    if (!isPositional) return settings;
    if (!listener) {
        settings.left = settings.right = 0;
        return settings;
    }
    const Vector3 toSource = transform().position() - listener->position();
    const float distance = std::hypot(toSource.x, toSource.y, toSource.z);
    float distanceGain = distance <= ownSmallestDistance ? 1 : 0;
    if (distance > ownSmallestDistance && distance < ownLargestDistance)
        distanceGain = (ownLargestDistance - distance) / (ownLargestDistance - ownSmallestDistance);
    // Even a sound from the far left is heard a little on the right. Near the listener, a sound is almost
    // equally loud on both sides.
    constexpr float maxPan = 0.8f;
    const float panStrength = ownSmallestDistance > 0 ? std::min(distance / ownSmallestDistance, 1.0f) : 1;
    const float pan = distance > 0 ? dot(toSource, listener->right()) / distance * maxPan * panStrength : 0;
    const float farEarGain = std::cos(std::abs(pan) * std::numbers::pi_v<float> / 2);
    settings.left *= distanceGain * (pan > 0 ? farEarGain : 1);
    settings.right *= distanceGain * (pan < 0 ? farEarGain : 1);
    return settings;
}

Handle<AudioListener> AudioListener::current() {
    for (const Handle<AudioListener>& listener : listeners())
        if (listener && listener->object().name() == "Main Camera") return listener;
    for (const Handle<AudioListener>& listener : listeners())
        if (listener) return listener;
    return nullptr;
}

void AudioListener::onEnabled() {
    listeners().emplace_back(this);
}

void AudioListener::onDisabled() {
    std::erase_if(listeners(),
                  [this](const Handle<AudioListener>& listener) { return !listener || listener == this; });
}

}  // namespace engine
