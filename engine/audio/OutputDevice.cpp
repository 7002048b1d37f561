#include "engine/audio/OutputDevice.h"

#include "engine/core/Background.h"
#include "engine/core/Log.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

namespace engine {

struct OutputDevice::State {
    std::int32_t rate = 0;
    std::int32_t channels = 0;

    std::mutex mutex;  ///< held while `source` is called
    SampleCallback source;
    /// Whether fill() calls `source`. The main thread sets this while it holds `mutex`.
    bool requestsSamples = false;

    std::mutex opening;  ///< held while a thread opens or closes the device
    std::atomic<SDL_AudioDeviceID> id = 0;
    std::atomic<bool> isOpeningOrClosing = false;
    std::atomic<bool> deviceWasRemoved = false;
    std::atomic<bool> mayHaveNewDevice = true;  ///< there may be a device that open() hasn't tried yet
    bool isShutDown = false;                    ///< the OutputDevice was destroyed; guarded by `opening`

    static void fill(void* self, Uint8* bytes, int size) {
        State& state = *static_cast<State*>(self);
        const std::span samples(reinterpret_cast<float*>(bytes),
                                static_cast<std::size_t>(size) / sizeof(float));
        const std::lock_guard lock(state.mutex);
        if (state.requestsSamples)
            state.source(samples);
        else
            std::ranges::fill(samples, 0.0f);
    }

    /// SDL calls this on the thread that reports the event.
    static int watch(void* self, SDL_Event* event) {
        State& state = *static_cast<State*>(self);
        if (event->type == SDL_AUDIODEVICEADDED && !event->adevice.iscapture) state.mayHaveNewDevice = true;
        if (event->type == SDL_AUDIODEVICEREMOVED && !event->adevice.iscapture &&
            event->adevice.which == state.id)
            state.deviceWasRemoved = true;
        return 0;
    }

    void ask(bool on) {
        const std::lock_guard lock(mutex);
        requestsSamples = on;
    }
};

OutputDevice::OutputDevice(std::int32_t rate, std::int32_t channels, SampleCallback source)
    : state(std::make_shared<State>()) {
    state->rate = rate;
    state->channels = channels;
    state->source = std::move(source);
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        log::plain("audio: silent, since the system has no sound: {}", SDL_GetError());
        state->mayHaveNewDevice = false;
        return;
    }
    SDL_AddEventWatch(&State::watch, state.get());
}

OutputDevice::~OutputDevice() {
    state->ask(false);
    SDL_DelEventWatch(&State::watch, state.get());
    const std::lock_guard lock(state->opening);
    state->isShutDown = true;
    if (state->id) SDL_CloseAudioDevice(state->id);
    if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool OutputDevice::follow() {
    if (state->isOpeningOrClosing) return false;
    if (state->id && state->deviceWasRemoved.exchange(false)) {
        log::plain("audio: the sound device is gone");
        state->ask(false);
        state->mayHaveNewDevice = true;
        state->isOpeningOrClosing = true;
        background::run([state = state] { close(state); });
        return false;
    }
    if (!state->id && state->mayHaveNewDevice.exchange(false)) {
        state->isOpeningOrClosing = true;
        background::run([state = state] { open(state); });
        return false;
    }
    if (state->id && !state->requestsSamples) state->ask(true);
    return state->requestsSamples;
}

void OutputDevice::open(const std::shared_ptr<State>& state) {
    const std::lock_guard lock(state->opening);
    // Opens a device only if there is one. Otherwise ALSA would write errors to standard error.
    if (!state->isShutDown && SDL_GetNumAudioDevices(0) != 0) {
        SDL_AudioSpec wanted{};
        wanted.freq = state->rate;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = static_cast<Uint8>(state->channels);
        wanted.samples = 1024;
        wanted.callback = &State::fill;
        wanted.userdata = state.get();
        state->id = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
        if (state->id)
            SDL_PauseAudioDevice(state->id, 0);
        else
            log::plain("audio: silent, since the sound device can't be opened: {}", SDL_GetError());
    }
    state->isOpeningOrClosing = false;
}

void OutputDevice::close(const std::shared_ptr<State>& state) {
    const std::lock_guard lock(state->opening);
    if (!state->isShutDown && state->id) SDL_CloseAudioDevice(state->id);
    state->id = 0;
    state->isOpeningOrClosing = false;
}

}  // namespace engine
