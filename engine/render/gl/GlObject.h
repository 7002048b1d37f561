#pragma once

#include "engine/assets/Asset.h"

namespace engine {

/// Base class of what is stored on the graphics device. An object can only be used while the device exists on
/// which it was made. Only for engine/render.
struct GlObject : GpuCopy {
    bool isUsable() const { return deviceNumber == currentDeviceNumber; }

    static inline unsigned currentDeviceNumber = 0;  ///< 0 if there is no device

private:
    const unsigned deviceNumber = currentDeviceNumber;
};

}  // namespace engine
