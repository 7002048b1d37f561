#include "engine/audio/AudioOutput.h"

#include "engine/app/Clock.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Mix.h"
#include "engine/audio/OutputDevice.h"
#include "engine/audio/WavFile.h"
#include "engine/core/Background.h"
#include "engine/scene/Frame.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

AudioOutput& AudioOutput::getInstance() {
    static AudioOutput& instance = *new AudioOutput;
    return instance;
}

AudioOutput::AudioOutput() : mix(std::make_unique<Mix>()), mixedUntil(Clock::getInstance().realSeconds()) {
    // The sounds are updated as soon as all objects have moved, so that they don't wait for the drawing.
    Frame::getInstance().at(FrameMoment::layout, {this, &AudioOutput::frame});
}

void AudioOutput::open() {
    if (device) return;
    device = std::make_unique<OutputDevice>(rate, channels, [this](std::span<float> samples) {
        mix->render(samples, Mix::Loading::startLater);
        write(samples);
    });
}

void AudioOutput::close() {
    device = nullptr;
    stopRecording();
}

void AudioOutput::record(const std::string& path) {
    auto writer = std::make_unique<WavWriter>(path, channels, rate);
    const std::lock_guard lock(recording);
    file = std::move(writer);
}

void AudioOutput::stopRecording() {
    const std::lock_guard lock(recording);
    file = nullptr;
}

void AudioOutput::write(std::span<const float> samples) {
    const std::lock_guard lock(recording);
    if (file) file->write(samples);
}

std::vector<float> AudioOutput::listen(double seconds) {
    submitVoices();
    std::vector<float> samples(static_cast<std::size_t>(std::llround(seconds * rate)) * channels);
    mix->render(samples, Mix::Loading::wait);
    write(samples);
    removeEndedSources();
    return samples;
}

void AudioOutput::start(AudioSource& source) {
    if (std::ranges::find(playing, Handle(source)) == playing.end()) playing.emplace_back(source);
}

double AudioOutput::ahead() const {
    return deviceRequestsSamples ? 0 : std::max(Clock::getInstance().realSeconds() - mixedUntil, 0.0);
}

void AudioOutput::frame() {
    submitVoices();
    const double now = Clock::getInstance().realSeconds();
    const bool deviceRequestedSamples = std::exchange(deviceRequestsSamples, device && device->follow());
    if (!deviceRequestsSamples && !deviceRequestedSamples) advanceMix(now - mixedUntil);
    if (deviceRequestsSamples || deviceRequestedSamples) mixedUntil = now;
    removeEndedSources();
}

void AudioOutput::advanceMix(double seconds) {
    std::int64_t frames = std::llround(seconds * rate);
    if (frames <= 0) return;
    mixedUntil += static_cast<double>(frames) / rate;
    bool isRecording = false;
    {
        const std::lock_guard lock(recording);
        isRecording = file != nullptr;
    }
    if (!isRecording) return mix->skip(frames);
    // Mixes one second at a time: if the process has slept for hours, all samples wouldn't fit into memory.
    std::vector<float> samples;
    for (; frames > 0; frames -= rate) {
        samples.resize(static_cast<std::size_t>(std::min<std::int64_t>(frames, rate)) * channels);
        mix->render(samples, Mix::Loading::wait);
        write(samples);
    }
}

void AudioOutput::submitVoices() {
    const Handle<AudioListener> listener = AudioListener::current();
    const Transform* const listenerTransform = listener ? &listener->transform() : nullptr;
    std::vector<Mix::Part> parts;
    for (const Handle<AudioSource>& source : playing) {
        if (!source || !source->voice || !source->ownClip) continue;
        parts.push_back({source->voice, source->voiceSettings(listenerTransform)});
        if (deviceRequestsSamples && !std::exchange(source->voice->isLoadingRequested, true))
            background::run([voice = source->voice] { voice->load(); });
    }
    mix->play(std::move(parts));
}

void AudioOutput::removeEndedSources() {
    std::erase_if(playing, [](const Handle<AudioSource>& source) {
        if (!source) return true;
        if (!source->ownClip || (source->voice && source->voice->isOver())) source->stop();
        return !source->voice;
    });
}

}  // namespace engine
