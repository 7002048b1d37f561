#pragma once

#include "engine/core/Shared.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <span>

namespace engine {

/// The system's loudspeakers. They may be missing, and may be connected and removed at any time. Opening them
/// can take seconds, so a background thread does that. Include this header only from engine/audio.
class OutputDevice {
public:
    /// A function that writes the next samples. It is called on the device's thread.
    using SampleCallback = std::function<void(std::span<float> samples)>;

    OutputDevice(std::int32_t sampleRate, std::int32_t channels, SampleCallback sampleCallback);
    /// When the destructor has returned, the callback isn't called any more.
    ~OutputDevice();
    OutputDevice(const OutputDevice&) = delete;
    OutputDevice& operator=(const OutputDevice&) = delete;

    /// Called by AudioOutput once a frame. Opens a device that was connected, and closes one that was
    /// removed. Returns true while the device calls the callback.
    bool updateDevice();

private:
    struct State;
    static void open(const std::shared_ptr<State>& state);
    static void close(const std::shared_ptr<State>& state);

    std::shared_ptr<State> state;
};

}  // namespace engine
