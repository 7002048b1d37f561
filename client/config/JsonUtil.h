#pragma once

#include "engine/core/Json.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// Reads values from JSON data. `key` is a path of names and list indexes, like "data.servers.0.name". If
/// there is no such value, the result is null, an empty text or 0. If a text can't be converted to the
/// requested number, engine::FormatError is thrown.
class JsonUtil {
public:
    static const engine::Json& getMiniObject(const engine::Json& data, std::string_view key);
    /// Here, `key` is a single name or index, not a path.
    static const engine::Json& getMiniValue(const engine::Json& data, std::string_view key);

    static std::string getString(const engine::Json& data, std::string_view key);
    static std::int32_t getInt(const engine::Json& data, std::string_view key);
    static std::int64_t getInt64(const engine::Json& data, std::string_view key);
    static float getFloat(const engine::Json& data, std::string_view key);
};

}  // namespace client
