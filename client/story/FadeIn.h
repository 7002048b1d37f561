#pragma once

#include "engine/math/Blend.h"

namespace client {

/// The opacity of something that appears within `duration` seconds. With 0 seconds it stays at startAlpha.
inline float fadedIn(float startAlpha, double time, float duration) {
    return duration > 0 ? engine::blend(startAlpha, 1.0f, static_cast<float>(time) / duration) : startAlpha;
}

}  // namespace client
