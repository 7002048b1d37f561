#pragma once

#include "engine/core/Json.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// Reads values out of a JSON answer by a path of names and list positions: "data.servers.0.name". Where the
/// path leads nowhere the answer is null, an empty text or 0; a text that is no such number throws
/// engine::FormatError.
class JsonUtil {
public:
    static const engine::Json& getMiniObject(const engine::Json& data, std::string_view key);
    /// One step of the path.
    static const engine::Json& getMiniValue(const engine::Json& data, std::string_view key);

    static std::string getString(const engine::Json& data, std::string_view key);
    static std::int32_t getInt(const engine::Json& data, std::string_view key);
    static std::int64_t getInt64(const engine::Json& data, std::string_view key);
    static float getFloat(const engine::Json& data, std::string_view key);
};

}  // namespace client
