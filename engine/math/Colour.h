#pragma once

#include <optional>
#include <string_view>

namespace engine {

/// Red, green, blue and opacity, from 0 to 1; the colour of a light may have higher numbers. White by
/// default, because colours are multiplied and white changes nothing.
struct Colour {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    bool operator==(const Colour&) const = default;
};

/// An opaque colour from six hexadecimal digits, like "FF8000". Any other text gives an empty optional.
std::optional<Colour> colourFromHex(std::string_view digits);

}  // namespace engine
