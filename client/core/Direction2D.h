#pragma once

#include "engine/math/Rotation.h"

namespace client {

/// The directions in which actors can face on the map, as rotations, and the scale of the map. The rotations
/// are rounded and not normalised. They must stay so, because the content was made with them.
struct Direction2D {
    static constexpr engine::Rotation ZERO{0, 0, 0, 0};
    static constexpr engine::Rotation BACK{1, 0, 0, 0};
    static constexpr engine::Rotation RIGHT_UP{0.9f, 0, 0.4f, 0};
    static constexpr engine::Rotation RIGHT{0.7f, 0, 0.7f, 0};
    static constexpr engine::Rotation RIGHT_DOWN{0.4f, 0, 0.9f, 0};
    static constexpr engine::Rotation FRONT{0, 0, 1, 0};
    static constexpr engine::Rotation LEFT_DOWN{0.4f, 0, -0.9f, 0};
    static constexpr engine::Rotation LEFT{0.7f, 0, -0.7f, 0};
    static constexpr engine::Rotation LEFT_UP{0.9f, 0, -0.4f, 0};
    static constexpr engine::Rotation TITLE_RATATION{0.9f, 0, 0, -0.3f};

    static constexpr engine::Vector3 Y_AXIS{0, -1, 0};

    // A distance of 1 in the scene is 100 on the map.
    static constexpr float MAP_RATE = 0.01f;
    static constexpr int MAP_RATE_MUL = 100;

    static constexpr int OFFSET_HEIGHT = 500;
    static constexpr int OFFSET_HEIGHT_2 = 5;
    static constexpr int OUT_VIEW_ADD_RANG = 75;
    static constexpr int MIN_OUT_VIEW_ADD_RANG = -75;
};

}  // namespace client
