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
        sound->write(next, samples);
        next = static_cast<std::int32_t>(
            std::min<std::int64_t>(next + std::int64_t(samples.size()), sound->format.frames));
    }
    bool isFull() const { return next == sound->format.frames; }

    const std::shared_ptr<Sound> sound;

private:
    std::int32_t next = 0;
};

/// Records from a device. SDL delivers the samples on a thread of its own.
class DeviceRecording : public Recording {
public:
    DeviceRecording(std::shared_ptr<Sound> target, const std::string& device) : Recording(std::move(target)) {
        SDL_AudioSpec wanted{};
        wanted.freq = sound->format.rate;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = 1;
        wanted.samples = 256;  // a small buffer, because closing the device waits until it is full
        wanted.callback = [](void* self, Uint8* bytes, int size) {
            static_cast<DeviceRecording*>(self)->write(
                {reinterpret_cast<const float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
        };
        wanted.userdata = this;
        id = SDL_OpenAudioDevice(device.c_str(), 1, &wanted, nullptr, 0);
        if (id) SDL_PauseAudioDevice(id, 0);
    }
    ~DeviceRecording() override {
        if (id) SDL_CloseAudioDevice(id);
    }

    bool isOpen() const { return id != 0; }

private:
    SDL_AudioDeviceID id = 0;
};

/// For tests: reads a sound file instead of recording from a device. In each frame, it writes the samples for
/// the time that has passed.
class FileRecording : public Recording, public Permanent {
public:
    FileRecording(std::shared_ptr<Sound> target, const std::string& file)
        : Recording(std::move(target)), start(Clock::getInstance().realSeconds()) {
        player = std::make_unique<Voice>(Sound::fromBytes(files::read(file)), 0);
        player->load();
        Frame::getInstance().at(FrameMoment::arrivals, {this, &FileRecording::writeDueSamples});
    }
    ~FileRecording() override {
        Frame::getInstance().remove(FrameMoment::arrivals, {this, &FileRecording::writeDueSamples});
    }

private:
    void writeDueSamples() {
        const double seconds = Clock::getInstance().realSeconds() - start;
        const auto due = static_cast<std::int64_t>(seconds * sound->format.rate);
        VoiceSettings voiceSettings;
        voiceSettings.pitch = static_cast<float>(Voice::rate) / static_cast<float>(sound->format.rate);
        while (written < due && !isFull()) {
            const auto count =
                static_cast<std::size_t>(std::min<std::int64_t>(due - written, Voice::framesPerPiece));
            std::vector<float> both(count * Voice::channels);
            player->addSamplesTo(both, voiceSettings);
            std::vector<float> one(count);
            for (std::size_t i = 0; i < count; ++i) one[i] = both[i * Voice::channels];
            write(one);
            written += std::int64_t(count);
        }
    }

    const double start;
    std::int64_t written = 0;
    std::unique_ptr<Voice> player;
};

std::string& fakeMicrophoneFile() {
    static std::string& file = *new std::string;
    return file;
}

/// The running recordings, by the names of their devices.
std::map<std::string, std::unique_ptr<Recording>>& recordings() {
    static auto& running = *new std::map<std::string, std::unique_ptr<Recording>>;
    return running;
}

std::string fakeMicrophoneName() {
    return std::filesystem::path(fakeMicrophoneFile()).stem().string();
}

std::unique_ptr<Recording> open(const std::string& device, const std::shared_ptr<Sound>& sound) {
    if (!fakeMicrophoneFile().empty()) {
        if (device != fakeMicrophoneName()) return nullptr;
        return std::make_unique<FileRecording>(sound, fakeMicrophoneFile());
    }
    if (!SDL_WasInit(SDL_INIT_AUDIO)) return nullptr;
    auto recording = std::make_unique<DeviceRecording>(sound, device);
    if (recording->isOpen()) return recording;
    log::plain("microphone '{}': {}", device, SDL_GetError());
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

AudioClip* record(const std::string& device, float seconds, std::int32_t rate) {
    stop(device);
    const float length = std::round(std::clamp(seconds, 0.0f, 3600.0f) * static_cast<float>(rate));
    const auto sound = std::make_shared<Sound>(SoundFormat{static_cast<std::int32_t>(length), 1, rate});
    auto recording = open(device, sound);
    if (!recording) return nullptr;
    recordings()[device] = std::move(recording);
    return &Asset::keep(std::make_unique<AudioClip>(device, sound));
}

void stop(const std::string& device) {
    recordings().erase(device);
}

void useFileAsMicrophone(const std::string& file) {
    recordings().clear();
    fakeMicrophoneFile() = file;
}

}  // namespace engine::microphone
