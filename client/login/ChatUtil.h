#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace client {

/// How long a text is where a Chinese character takes twice the room of a Latin one: each UTF-16 unit above
/// U+00FE counts 2, any other 1.
class ChatUtil : public engine::Permanent {
public:
    static std::int32_t getCheckLenth(const std::string& text);
    /// The character, or 0 when the text would become longer than `max` with it.
    static char32_t CheckInput(std::int32_t max, const std::string& text, char32_t character);
};

}  // namespace client
