#pragma once

#include <optional>
#include <string>

namespace client {

/// What scripts read of a text that may be none: nil, since Lua takes the empty text for true.
inline std::optional<std::string> textOrNil(const std::string& text) {
    return text.empty() ? std::nullopt : std::optional(text);
}

}  // namespace client
