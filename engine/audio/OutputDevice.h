#pragma once

#include "engine/core/Shared.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <span>

namespace engine {

/// The system's loudspeakers. They may be missing, go and come; opening them can take seconds, which happens
/// on a thread of its own. Inside this folder only.
class OutputDevice {
public:
    /// Gives the next samples, on the device's thread.
    using Source = std::function<void(std::span<float> samples)>;

    OutputDevice(std::int32_t rate, std::int32_t channels, Source source);
    /// After it, the source isn't called any more.
    ~OutputDevice();
    OutputDevice(const OutputDevice&) = delete;
    OutputDevice& operator=(const OutputDevice&) = delete;

    /// Whether it asks the source. That changes only here, once a frame.
    bool follow();

private:
    struct State;
    static void open(const std::shared_ptr<State>& state);
    static void close(const std::shared_ptr<State>& state);

    std::shared_ptr<State> state;
};

}  // namespace engine
