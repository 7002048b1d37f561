#pragma once

#include "engine/audio/AudioClip.h"

#include <string>
#include <vector>

namespace engine::microphone {

/// None is normal, also before AudioOutput::open(). Main thread only.
std::vector<std::string> devices();

/// Records into a new clip that has its full length at once, silent where nothing was recorded yet. It can be
/// read and destroyed while that goes on. Null when the device can't be opened.
AudioClip* record(const std::string& device, float seconds, std::int32_t rate);
/// Harmless for one that doesn't record.
void stop(const std::string& device);

/// A WAV file that stands in for all devices, and for each recording begins anew; none takes it away.
void standIn(const std::string& file);

}  // namespace engine::microphone
