#pragma once

#include "engine/audio/AudioClip.h"

#include <string>
#include <vector>

namespace engine::microphone {

/// The names of all microphones. Empty if there is none, and before AudioOutput::open(). Main thread only.
std::vector<std::string> devices();

/// Records into a new clip. It has its full length at once and is silent where nothing was recorded yet. It
/// can be read and destroyed during the recording. Null if the device can't be opened.
AudioClip* record(const std::string& device, float seconds, std::int32_t rate);
/// Does nothing if the device isn't recording.
void stop(const std::string& device);

/// For tests: takes this WAV file in place of all microphones. Every recording starts at its beginning. An
/// empty name brings the microphones back.
void standIn(const std::string& file);

}  // namespace engine::microphone
