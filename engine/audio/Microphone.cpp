#include "engine/audio/Microphone.h"

#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/audio/Sound.h"
#include "engine/audio/Voice.h"
#include "engine/core/Log.h"
#include "engine/core/Shared.h"
#include "engine/scene/Frame.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <utility>

namespace engine::microphone {
namespace {

/// Writes the recorded samples into the Sound of a clip. The clip may be destroyed during the recording.
class Recording {
public:
    explicit Recording(std::shared_ptr<Sound> sound) : sound(std::move(sound)) {}
    virtual ~Recording() = default;
    Recording(const Recording&) = delete;
    Recording& operator=(const Recording&) = delete;

protected:
    void write(std::span<const float> samples) {
        sound->write(nextFrameIndex, samples);
        nextFrameIndex = static_cast<std::int32_t>(
            std::min<std::int64_t>(nextFrameIndex + std::int64_t(samples.size()), sound->format.frames));
    }
    bool isFull() const { return nextFrameIndex == sound->format.frames; }

    const std::shared_ptr<Sound> sound;

private:
    std::int32_t nextFrameIndex = 0;
};

/// Records from a device. SDL delivers the samples on a thread of its own.
class DeviceRecording : public Recording {
public:
    DeviceRecording(std::shared_ptr<Sound> targetSound, const std::string& device)
        : Recording(std::move(targetSound)) {
        SDL_AudioSpec wantedSpec{};
        wantedSpec.freq = sound->format.sampleRate;
        wantedSpec.format = AUDIO_F32SYS;
        wantedSpec.channels = 1;
        wantedSpec.samples = 256;  // a small buffer, because closing the device waits until it is full
        wantedSpec.callback = [](void* self, Uint8* bytes, int size) {
            static_cast<DeviceRecording*>(self)->write(
                {reinterpret_cast<const float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
        };
        wantedSpec.userdata = this;
        deviceId = SDL_OpenAudioDevice(device.c_str(), 1, &wantedSpec, nullptr, 0);
        if (deviceId) SDL_PauseAudioDevice(deviceId, 0);
    }
    ~DeviceRecording() override {
        if (deviceId) SDL_CloseAudioDevice(deviceId);
    }

    bool isOpen() const { return deviceId != 0; }

private:
    SDL_AudioDeviceID deviceId = 0;
};

/// For tests: reads a sound file instead of recording from a device. In each frame, it writes the samples for
/// the time that has passed.
class FileRecording : public Recording, public Permanent {
public:
    FileRecording(std::shared_ptr<Sound> targetSound, const std::string& file)
        : Recording(std::move(targetSound)), startSeconds(Clock::getInstance().realSeconds()) {
        fileVoice = std::make_unique<Voice>(Sound::fromBytes(files::read(file)), 0);
        fileVoice->load();
        Frame::getInstance().addCallback(FrameMoment::externalInput, {this, &FileRecording::writeDueSamples});
    }
    ~FileRecording() override {
        Frame::getInstance().removeCallback(FrameMoment::externalInput,
                                            {this, &FileRecording::writeDueSamples});
    }

private:
    void writeDueSamples() {
        const double seconds = Clock::getInstance().realSeconds() - startSeconds;
        const auto dueFrames = static_cast<std::int64_t>(seconds * sound->format.sampleRate);
        VoiceSettings voiceSettings;
        voiceSettings.pitch =
            static_cast<float>(Voice::sampleRate) / static_cast<float>(sound->format.sampleRate);
        while (writtenFrames < dueFrames && !isFull()) {
            const auto count = static_cast<std::size_t>(
                std::min<std::int64_t>(dueFrames - writtenFrames, Voice::framesPerPiece));
            std::vector<float> stereoSamples(count * Voice::channels);
            fileVoice->addSamplesTo(stereoSamples, voiceSettings);
            std::vector<float> monoSamples(count);
            for (std::size_t i = 0; i < count; ++i) monoSamples[i] = stereoSamples[i * Voice::channels];
            write(monoSamples);
            writtenFrames += std::int64_t(count);
        }
    }

    const double startSeconds;
    std::int64_t writtenFrames = 0;
    std::unique_ptr<Voice> fileVoice;
};

std::string& fakeMicrophoneFile() {
    static std::string& file = *new std::string;
    return file;
}

/// The running recordings, by the names of their devices.
std::map<std::string, std::unique_ptr<Recording>>& recordings() {
    static auto& runningRecordings = *new std::map<std::string, std::unique_ptr<Recording>>;
    return runningRecordings;
}

std::string fakeMicrophoneName() {
    return std::filesystem::path(fakeMicrophoneFile()).stem().string();
}

std::unique_ptr<Recording> openRecording(const std::string& device, const std::shared_ptr<Sound>& sound) {
    if (!fakeMicrophoneFile().empty()) {
        if (device != fakeMicrophoneName()) return nullptr;
        return std::make_unique<FileRecording>(sound, fakeMicrophoneFile());
    }
    if (!SDL_WasInit(SDL_INIT_AUDIO)) return nullptr;
    auto recording = std::make_unique<DeviceRecording>(sound, device);
    if (recording->isOpen()) return recording;
    log::info("microphone '{}': {}", device, SDL_GetError());
    return nullptr;
}

}  // namespace

std::vector<std::string> devices() {
    if (!fakeMicrophoneFile().empty()) return {fakeMicrophoneName()};
    std::vector<std::string> names;
    const int count = SDL_WasInit(SDL_INIT_AUDIO) ? SDL_GetNumAudioDevices(1) : 0;
    for (int i = 0; i < count; ++i)
        if (const char* name = SDL_GetAudioDeviceName(i, 1)) names.emplace_back(name);
    return names;
}

AudioClip* record(const std::string& device, float seconds, std::int32_t sampleRate) {
    stop(device);
    const float frameCount = std::round(std::clamp(seconds, 0.0f, 3600.0f) * static_cast<float>(sampleRate));
    const auto sound =
        std::make_shared<Sound>(SoundFormat{static_cast<std::int32_t>(frameCount), 1, sampleRate});
    auto recording = openRecording(device, sound);
    if (!recording) return nullptr;
    recordings()[device] = std::move(recording);
    return &Asset::giveToEngine(std::make_unique<AudioClip>(device, sound));
}

void stop(const std::string& device) {
    recordings().erase(device);
}

void useFileAsMicrophone(const std::string& file) {
    recordings().clear();
    fakeMicrophoneFile() = file;
}

}  // namespace engine::microphone
