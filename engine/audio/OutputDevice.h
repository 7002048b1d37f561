#pragma once

#include "engine/core/Shared.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <span>

namespace engine {

/// The system's loudspeakers. They may be missing, and be connected and removed at any time. Opening them can
/// take seconds, so a background thread does that. Inside this folder only.
class OutputDevice {
public:
    /// Writes the next samples. Called on the device's thread.
    using Source = std::function<void(std::span<float> samples)>;

    OutputDevice(std::int32_t rate, std::int32_t channels, Source source);
    /// After it, the source isn't called any more.
    ~OutputDevice();
    OutputDevice(const OutputDevice&) = delete;
    OutputDevice& operator=(const OutputDevice&) = delete;

    /// Opens or closes the device if one has come or gone. Returns whether the source is being called; that
    /// changes only in this function, which is called once a frame.
    bool follow();

private:
    struct State;
    static void open(const std::shared_ptr<State>& state);
    static void close(const std::shared_ptr<State>& state);

    std::shared_ptr<State> state;
};

}  // namespace engine
