#include "engine/audio/OutputDevice.h"

#include "engine/core/Background.h"
#include "engine/core/Log.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

namespace engine {

struct OutputDevice::State {
    std::int32_t sampleRate = 0;
    std::int32_t channels = 0;

    std::mutex mutex;  ///< held while `sampleCallback` is called
    SampleCallback sampleCallback;
    /// Whether fillBuffer() calls `sampleCallback`. The main thread sets this while it holds `mutex`.
    bool requestsSamples = false;

    std::mutex openingMutex;  ///< held while a thread opens or closes the device
    std::atomic<SDL_AudioDeviceID> deviceId = 0;
    std::atomic<bool> isOpeningOrClosing = false;
    std::atomic<bool> deviceWasRemoved = false;
    std::atomic<bool> mayHaveNewDevice = true;  ///< there may be a device that open() hasn't tried yet
    bool isShutDown = false;                    ///< the OutputDevice was destroyed; guarded by `openingMutex`

    static void fillBuffer(void* self, Uint8* bytes, int size) {
        State& state = *static_cast<State*>(self);
        const std::span samples(reinterpret_cast<float*>(bytes),
                                static_cast<std::size_t>(size) / sizeof(float));
        const std::lock_guard lock(state.mutex);
        if (state.requestsSamples)
            state.sampleCallback(samples);
        else
            std::ranges::fill(samples, 0.0f);
    }

    /// SDL calls this on the thread that reports the event.
    static int onDeviceEvent(void* self, SDL_Event* event) {
        State& state = *static_cast<State*>(self);
        if (event->type == SDL_AUDIODEVICEADDED && !event->adevice.iscapture) state.mayHaveNewDevice = true;
        if (event->type == SDL_AUDIODEVICEREMOVED && !event->adevice.iscapture &&
            event->adevice.which == state.deviceId)
            state.deviceWasRemoved = true;
        return 0;
    }

    void enableSampleRequests(bool on) {
        const std::lock_guard lock(mutex);
        requestsSamples = on;
    }
};

OutputDevice::OutputDevice(std::int32_t sampleRate, std::int32_t channels, SampleCallback sampleCallback)
    : state(std::make_shared<State>()) {
    state->sampleRate = sampleRate;
    state->channels = channels;
    state->sampleCallback = std::move(sampleCallback);
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        log::info("audio: silent, since the system has no sound: {}", SDL_GetError());
        state->mayHaveNewDevice = false;
        return;
    }
    SDL_AddEventWatch(&State::onDeviceEvent, state.get());
}

OutputDevice::~OutputDevice() {
    state->enableSampleRequests(false);
    SDL_DelEventWatch(&State::onDeviceEvent, state.get());
    const std::lock_guard lock(state->openingMutex);
    state->isShutDown = true;
    if (state->deviceId) SDL_CloseAudioDevice(state->deviceId);
    if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool OutputDevice::updateDevice() {
    if (state->isOpeningOrClosing) return false;
    if (state->deviceId && state->deviceWasRemoved.exchange(false)) {
        log::info("audio: the sound device is gone");
        state->enableSampleRequests(false);
        state->mayHaveNewDevice = true;
        state->isOpeningOrClosing = true;
        background::run([state = state] { close(state); });
        return false;
    }
    if (!state->deviceId && state->mayHaveNewDevice.exchange(false)) {
        state->isOpeningOrClosing = true;
        background::run([state = state] { open(state); });
        return false;
    }
    if (state->deviceId && !state->requestsSamples) state->enableSampleRequests(true);
    return state->requestsSamples;
}

void OutputDevice::open(const std::shared_ptr<State>& state) {
    const std::lock_guard lock(state->openingMutex);
    // Opens a device only if there is one. Otherwise ALSA would write errors to standard error.
    if (!state->isShutDown && SDL_GetNumAudioDevices(0) != 0) {
        SDL_AudioSpec wantedSpec{};
        wantedSpec.freq = state->sampleRate;
        wantedSpec.format = AUDIO_F32SYS;
        wantedSpec.channels = static_cast<Uint8>(state->channels);
        wantedSpec.samples = 1024;
        wantedSpec.callback = &State::fillBuffer;
        wantedSpec.userdata = state.get();
        state->deviceId = SDL_OpenAudioDevice(nullptr, 0, &wantedSpec, nullptr, 0);
        if (state->deviceId)
            SDL_PauseAudioDevice(state->deviceId, 0);
        else
            log::info("audio: silent, since the sound device can't be opened: {}", SDL_GetError());
    }
    state->isOpeningOrClosing = false;
}

void OutputDevice::close(const std::shared_ptr<State>& state) {
    const std::lock_guard lock(state->openingMutex);
    if (!state->isShutDown && state->deviceId) SDL_CloseAudioDevice(state->deviceId);
    state->deviceId = 0;
    state->isOpeningOrClosing = false;
}

}  // namespace engine
