#pragma once

#include "engine/core/Error.h"
#include "engine/core/Json.h"

#include <string_view>

namespace client {

/// Reads a JSON object, or returns null for any other text. Logs nothing, since the text may contain tokens.
inline engine::Json readJsonObject(std::string_view text) {
    try {
        if (engine::Json json = engine::Json::read(text); json.isObject()) return json;
    } catch (const engine::FormatError&) {
        // The text isn't JSON.
    }
    return {};
}

}  // namespace client
