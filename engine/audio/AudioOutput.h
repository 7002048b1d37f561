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

/// Mixes all sounds and sends them to the loudspeakers. What a frame changes is heard all at once, from its
/// drawing on. Until open(), and while there is no sound device, each frame moves the sounds on in silence,
/// by as much as the clock has moved: a test that holds the clock holds the sound, too. Main thread only.
class AudioOutput : public Permanent {
public:
    static constexpr std::int32_t rate = 48000;  ///< frames a second
    static constexpr std::int32_t channels = 2;  ///< left, right

    static AudioOutput& getInstance();

    /// Sends the mix to the loudspeakers from now on, also to those connected later. No frame waits for them.
    void open();
    /// To be called before the Window is destroyed, because that shuts SDL down.
    void close();

    /// Writes what is heard from now on to a WAV file, with a device and without. Throws a FileError.
    void record(const std::string& file);
    void stopRecording();

    /// For tests without a device: mixes the next seconds at once. Samples are interleaved, from -1 to 1.
    std::vector<float> listen(double seconds);

private:
    friend class AudioSource;

    AudioOutput();

    void start(AudioSource& source);
    /// How many seconds the clock is ahead of the mix; 0 while the device drives the mix.
    double ahead() const;
    void frame();
    void goOn(double seconds);
    void submitVoices();
    void removeEndedSources();
    void write(std::span<const float> samples);

    std::unique_ptr<Mix> mix;
    std::vector<Handle<AudioSource>> playing;

    std::unique_ptr<OutputDevice> device;
    bool isDriven = false;  ///< the device asks for the samples; otherwise the frames drive the mix
    double mixedUntil;      ///< the real time that the mix has reached while the frames drive it

    std::mutex recording;  ///< guards `file`
    std::unique_ptr<WavWriter> file;
};

}  // namespace engine
