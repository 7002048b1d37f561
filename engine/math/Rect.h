#pragma once

namespace engine {

/// x and y are the lower left corner.
struct Rect {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;

    bool operator==(const Rect&) const = default;
};

}  // namespace engine
