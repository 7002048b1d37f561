#pragma once

#include "engine/assets/Asset.h"

namespace engine {

/// What lies on the graphics device. It can't be used after the end of the device on which it was made, nor
/// on the next one. Inside this folder only.
struct GlObject : DeviceCopy {
    bool isUsable() const { return device == currentDevice; }

    static inline unsigned currentDevice = 0;  ///< 0 while there is none

private:
    const unsigned device = currentDevice;
};

}  // namespace engine
