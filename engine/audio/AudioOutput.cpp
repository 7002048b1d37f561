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
    Frame::getInstance().addCallback(FrameMoment::layout, {this, &AudioOutput::onFrame});
}

void AudioOutput::open() {
    if (device) return;
    device = std::make_unique<OutputDevice>(sampleRate, channels, [this](std::span<float> samples) {
        mix->render(samples, Mix::Loading::startLater);
        writeToRecording(samples);
    });
}

void AudioOutput::close() {
    device = nullptr;
    stopRecording();
}

void AudioOutput::startRecording(const std::string& path) {
    auto writer = std::make_unique<WavWriter>(path, channels, sampleRate);
    const std::lock_guard lock(recordingMutex);
    recordingWriter = std::move(writer);
}

void AudioOutput::stopRecording() {
    const std::lock_guard lock(recordingMutex);
    recordingWriter = nullptr;
}

void AudioOutput::writeToRecording(std::span<const float> samples) {
    const std::lock_guard lock(recordingMutex);
    if (recordingWriter) recordingWriter->write(samples);
}

std::vector<float> AudioOutput::renderSamples(double seconds) {
    submitVoices();
    std::vector<float> samples(static_cast<std::size_t>(std::llround(seconds * sampleRate)) * channels);
    mix->render(samples, Mix::Loading::wait);
    writeToRecording(samples);
    removeEndedSources();
    return samples;
}

void AudioOutput::addSource(AudioSource& source) {
    if (std::ranges::find(playingSources, Handle(source)) == playingSources.end())
        playingSources.emplace_back(source);
}

double AudioOutput::unmixedSeconds() const {
    return deviceRequestsSamples ? 0 : std::max(Clock::getInstance().realSeconds() - mixedUntil, 0.0);
}

void AudioOutput::onFrame() {
    submitVoices();
    const double now = Clock::getInstance().realSeconds();
    const bool wasRequestingSamples = std::exchange(deviceRequestsSamples, device && device->updateDevice());
    if (!deviceRequestsSamples && !wasRequestingSamples) advanceMix(now - mixedUntil);
    if (deviceRequestsSamples || wasRequestingSamples) mixedUntil = now;
    removeEndedSources();
}

void AudioOutput::advanceMix(double seconds) {
    std::int64_t frames = std::llround(seconds * sampleRate);
    if (frames <= 0) return;
    mixedUntil += static_cast<double>(frames) / sampleRate;
    bool isRecording = false;
    {
        const std::lock_guard lock(recordingMutex);
        isRecording = recordingWriter != nullptr;
    }
    if (!isRecording) return mix->skip(frames);
    // Mixes one second at a time: if the process has slept for hours, all samples wouldn't fit into memory.
    std::vector<float> samples;
    for (; frames > 0; frames -= sampleRate) {
        samples.resize(static_cast<std::size_t>(std::min<std::int64_t>(frames, sampleRate)) * channels);
        mix->render(samples, Mix::Loading::wait);
        writeToRecording(samples);
    }
}

void AudioOutput::submitVoices() {
    const Handle<AudioListener> listener = AudioListener::current();
    const Transform* const listenerTransform = listener ? &listener->transform() : nullptr;
    std::vector<Mix::VoiceInput> inputs;
    for (const Handle<AudioSource>& source : playingSources) {
        if (!source || !source->voice || !source->ownClip) continue;
        inputs.push_back({source->voice, source->voiceSettings(listenerTransform)});
        if (deviceRequestsSamples && !std::exchange(source->voice->isLoadingRequested, true))
            background::run([voice = source->voice] { voice->load(); });
    }
    mix->submitVoices(std::move(inputs));
}

void AudioOutput::removeEndedSources() {
    std::erase_if(playingSources, [](const Handle<AudioSource>& source) {
        if (!source) return true;
        if (!source->ownClip || (source->voice && source->voice->isOver())) source->stop();
        return !source->voice;
    });
}

}  // namespace engine
