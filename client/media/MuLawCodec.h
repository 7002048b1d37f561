#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace client {

/// ITU-T G.711 mu-law: a sample of 16 bits in one byte, more exact for soft sounds than for loud ones.
struct MuLawCodec {
    static std::string Encode(std::span<const std::int16_t> samples);
    static std::vector<std::int16_t> Decode(std::string_view codes);
};

}  // namespace client
