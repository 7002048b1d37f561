#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

namespace engine {

class AudioSource;
class Mix;
class OutputDevice;
class WavWriter;

/// Where all sound comes together and leaves for the loudspeakers. What a frame changes is heard from its
/// drawing on, all at once. Until open(), and while there is no sound device, each frame goes on in silence
/// by as much as the clock has moved: a test that holds the clock holds the sound, too. Main thread only.
class AudioOutput : public Permanent {
public:
    static constexpr std::int32_t rate = 48000;  ///< frames a second
    static constexpr std::int32_t channels = 2;  ///< left, right

    static AudioOutput& getInstance();

    /// From now on the mix goes to the loudspeakers, also to those that come later. No frame waits for them.
    void open();
    /// Before the window closes.
    void close();

    /// Writes what is heard from now on to a WAV file, with a device and without. Throws a FileError.
    void record(const std::string& file);
    void stopRecording();

    /// What would be heard in the next seconds, at once: interleaved, from -1 to 1. For tests, without a
    /// device.
    std::vector<float> listen(double seconds);

private:
    friend class AudioSource;

    AudioOutput();

    void start(AudioSource& source);
    /// When the frames drive the mix: how far the clock is ahead of it, in seconds.
    double ahead() const;
    void frame();
    void goOn(double seconds);
    void handOver();
    void takeEnds();
    void write(std::span<const float> samples);

    std::unique_ptr<Mix> mix;
    std::vector<Handle<AudioSource>> playing;

    std::unique_ptr<OutputDevice> device;
    bool isDriven = false;  ///< by the device
    double mixedUntil;      ///< on the real clock, while the frames drive it

    std::mutex recording;  ///< for the next one
    std::unique_ptr<WavWriter> file;
};

}  // namespace engine
