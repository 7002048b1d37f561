#pragma once

#include <optional>
#include <string>

namespace client {

/// Gives scripts nil in place of an empty text, which would count as true in Lua.
inline std::optional<std::string> textOrNil(const std::string& text) {
    return text.empty() ? std::nullopt : std::optional(text);
}

}  // namespace client
