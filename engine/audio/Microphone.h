#pragma once

#include "engine/audio/AudioClip.h"

#include <string>
#include <vector>

namespace engine::microphone {

/// The names of all microphones. Empty if there is none, and before AudioOutput::open(). Main thread only.
std::vector<std::string> devices();

/// Starts to record, and returns the new clip at once, or null if the device can't be opened. The clip
/// already has its full length, and is silent where nothing was recorded yet. It can be read and destroyed
/// during the recording.
AudioClip* record(const std::string& device, float seconds, std::int32_t sampleRate);
/// Does nothing if the device isn't recording.
void stop(const std::string& device);

/// For tests: replaces all microphones with one that has the name of this WAV file and plays it. Each
/// recording starts at the beginning of the file. An empty name brings the real microphones back.
void useFileAsMicrophone(const std::string& file);

}  // namespace engine::microphone
