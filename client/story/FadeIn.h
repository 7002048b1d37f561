#pragma once

#include "engine/math/Blend.h"

namespace client {

/// The opacity of an object that fades in for `duration` seconds. If `duration` is 0, the opacity stays at
/// startAlpha.
inline float fadeInAlpha(float startAlpha, double time, float duration) {
    return duration > 0 ? engine::blend(startAlpha, 1.0f, static_cast<float>(time) / duration) : startAlpha;
}

}  // namespace client
