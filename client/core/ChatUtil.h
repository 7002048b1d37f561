#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Text functions for the scripts' chat and for input fields with a limited length. In lengths, a UTF-16 unit
/// above U+00FE counts 2 and any other 1, because Chinese characters are twice as wide as Latin ones.
class ChatUtil : public engine::Permanent {
public:
    static std::int32_t getCheckLenth(const std::string& text);
    /// Returns the character, or 0 if the text would be longer than `maxLength` after appending it.
    static char32_t CheckInput(std::int32_t maxLength, const std::string& text, char32_t character);

    /// Removes white space at the start of the text, and cuts the text to `maxLen` UTF-16 units.
    static std::string getFilterStr(const std::string& text, std::int32_t maxLen);
    /// A regular expression that matches the codes of the emoticons: "(/00|/01|...)".
    static const std::string& getRegExp();
    /// True when the text ends with a Chinese character.
    static bool checkStringisChineseReg(const std::string& text);

    static constexpr std::int32_t maxChatLength = 100;
    static inline std::int32_t maxChatFace = 10;      ///< largest number of emoticons in a chat message
    static std::vector<std::string> chatSpriteArray;  ///< codes that players write for emoticons
    static inline std::vector<std::int64_t> FriendIdList;
};

}  // namespace client
