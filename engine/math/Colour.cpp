#include "engine/math/Colour.h"

#include <charconv>
#include <cstdint>

namespace engine {

std::optional<Colour> colourFromHex(std::string_view digits) {
    const char* const end = digits.data() + digits.size();
    std::uint32_t number = 0;
    const auto [parsedEnd, error] = std::from_chars(digits.data(), end, number, 16);
    if (digits.size() != 6 || error != std::errc() || parsedEnd != end) return {};
    const auto channelAt = [number](int shift) { return static_cast<float>(number >> shift & 0xff) / 255; };
    return Colour{channelAt(16), channelAt(8), channelAt(0), 1};
}

}  // namespace engine
