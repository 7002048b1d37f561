#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Text functions for the scripts' chat and for inputs with a limited length. Lengths are weighted, since a
/// Chinese character takes twice the room of a Latin one: a UTF-16 unit above U+00FE counts 2, others 1.
class ChatUtil : public engine::Permanent {
public:
    static std::int32_t getCheckLenth(const std::string& text);
    /// The character, or 0 when the text would become longer than `max` with it.
    static char32_t CheckInput(std::int32_t max, const std::string& text, char32_t character);

    /// The text without white space in front, cut to `maxLen` UTF-16 units.
    static std::string getFilterStr(const std::string& text, std::int32_t maxLen);
    /// A regular expression that finds the codes of the faces: "(/00|/01|...)".
    static const std::string& getRegExp();
    /// True when the text ends with a Chinese character.
    static bool checkStringisChineseReg(const std::string& text);

    static constexpr std::int32_t maxChatLength = 100;  ///< of a line, weighted
    static inline std::int32_t maxChatFace = 10;        ///< in a line
    static std::vector<std::string> chatSpriteArray;    ///< what players write for a face
    static inline std::vector<std::int64_t> FriendIdList;
};

}  // namespace client
