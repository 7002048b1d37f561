#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <optional>

namespace client {

/// Holds the message that a script wants to send, until LuaUtil::sendSocket() sends it.
class ProtolBuffer : public engine::Permanent {
public:
    static inline std::int32_t msgid = 0;
    static inline std::optional<engine::Bytes> data;  ///< std::nullopt for a message without a body
};

}  // namespace client
