#pragma once

#include "tools/sound/Instrument.h"

#include <string_view>
#include <vector>

/// Turns a score into stereo sound at `sampleRate`. sample/art/instruments.txt explains how scores
/// are written.
std::vector<float> renderScore(std::string_view score,
                               const std::map<std::string, Instrument, std::less<>>& instruments);
