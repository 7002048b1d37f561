#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// An effect that a story shows before the camera. So far it is only known by its number.
class CamEffectItem : public engine::Shared {
public:
    std::int32_t cid = 0;
    virtual void dispose() {}
};

}  // namespace client
