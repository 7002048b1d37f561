#pragma once

#include "engine/core/Error.h"
#include "engine/core/Json.h"

#include <string_view>

namespace client {

/// Null for anything but a JSON object. Nothing is logged: what comes from SDKs and shops may hold tokens.
inline engine::Json readJsonObject(std::string_view text) {
    try {
        if (engine::Json json = engine::Json::read(text); json.isObject()) return json;
    } catch (const engine::FormatError&) {
        // The text is no JSON at all.
    }
    return {};
}

}  // namespace client
