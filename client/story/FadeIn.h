#pragma once

#include "engine/math/Blend.h"

namespace client {

/// The opacity of what appears within `duration` seconds. In no time at all it stays as it starts.
inline float fadedIn(float startAlpha, double time, float duration) {
    return duration > 0 ? engine::blend(startAlpha, 1.0f, static_cast<float>(time) / duration) : startAlpha;
}

}  // namespace client
