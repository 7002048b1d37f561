#pragma once

namespace engine {

/// Red, green, blue and opacity, 0 to 1; lights may be brighter. White unless given, since colours multiply.
struct Colour {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    bool operator==(const Colour&) const = default;
};

}  // namespace engine
