#pragma once

#include "tools/sound/Instrument.h"

#include <string_view>
#include <vector>

/// Plays a sheet of notes, in stereo at `rate`. sample/art/instruments.txt explains the sheets, too.
std::vector<float> playScore(std::string_view score,
                             const std::map<std::string, Instrument, std::less<>>& instruments);
