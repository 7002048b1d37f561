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

/// Mixes all sounds and sends them to the loudspeakers. All changes that are made during a frame become
/// audible together. Before open(), and while there is no sound device, nothing is heard, but each frame
/// still advances the sounds by the time that has passed on the clock. Main thread only.
class AudioOutput : public Permanent {
public:
    static constexpr std::int32_t sampleRate = 48000;  ///< frames a second
    static constexpr std::int32_t channels = 2;        ///< left, right

    static AudioOutput& getInstance();

    /// Sends the mix to the loudspeakers from now on, even to those that are connected later. They are opened
    /// in the background, so no frame waits for them.
    void open();
    /// Call this before the Window is destroyed, because its destructor shuts SDL down.
    void close();

    /// Writes all sounds from now on to a WAV file, even without a sound device. Throws a FileError.
    void startRecording(const std::string& path);
    void stopRecording();

    /// For tests without a device: mixes the next seconds at once. Samples are interleaved, from -1 to 1.
    std::vector<float> renderSamples(double seconds);

private:
    friend class AudioSource;

    AudioOutput();

    void addSource(AudioSource& source);
    /// Seconds since the mix was last advanced, or 0 while a sound device requests the samples. AudioSource
    /// delays each new sound by this time. Otherwise, the sound would begin too early.
    double unmixedSeconds() const;
    void onFrame();
    void advanceMix(double seconds);
    void submitVoices();
    void removeEndedSources();
    void writeToRecording(std::span<const float> samples);

    std::unique_ptr<Mix> mix;
    std::vector<Handle<AudioSource>> playingSources;

    std::unique_ptr<OutputDevice> device;
    /// If true, the device's thread requests the samples. Otherwise onFrame() advances the mix.
    bool deviceRequestsSamples = false;
    double mixedUntil;  ///< the real time that the mix has reached

    std::mutex recordingMutex;  ///< guards `recordingWriter`
    std::unique_ptr<WavWriter> recordingWriter;
};

}  // namespace engine
