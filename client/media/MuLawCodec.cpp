#include "client/media/MuLawCodec.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace client {
namespace {

// An encoded byte consists of the sign, an exponent of 3 bits, and the 4 bits that follow the highest set bit
// of the magnitude.
constexpr int BIAS = 132;  // added to the magnitude, so that bit 7 or a higher bit is always set
constexpr int MAX = 32635;

char encode(std::int16_t sample) {
    const int sign = sample < 0 ? 0x80 : 0;
    const unsigned magnitude = std::min(std::abs(sample), MAX) + BIAS;
    const int exponent = std::bit_width(magnitude) - 8;
    const int mantissa = magnitude >> (exponent + 3) & 0x0F;
    return static_cast<char>(~(sign | exponent << 4 | mantissa));
}

std::int16_t decode(char code) {
    const int bits = ~code;
    const int magnitude = (((bits & 0x0F) << 3) + BIAS) << ((bits & 0x70) >> 4);
    return static_cast<std::int16_t>(bits & 0x80 ? BIAS - magnitude : magnitude - BIAS);
}

}  // namespace

std::string MuLawCodec::Encode(std::span<const std::int16_t> samples) {
    std::string codes(samples.size(), '\0');
    std::ranges::transform(samples, codes.begin(), encode);
    return codes;
}

std::vector<std::int16_t> MuLawCodec::Decode(std::string_view codes) {
    std::vector<std::int16_t> samples(codes.size());
    std::ranges::transform(codes, samples.begin(), decode);
    return samples;
}

}  // namespace client
