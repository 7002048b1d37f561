#pragma once

#include "engine/core/Regex.h"
#include "engine/core/Shared.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// Finds forbidden words in a text. A word may be a regular expression. There can be thousands of words, so a
/// word is only searched for if its first character occurs in the text.
class FilterMsg {
public:
    /// Compiles the forbidden words. Called once, before the first search.
    void CreateRegExpStr(const std::vector<std::string>& words);

    /// The text with a "*" in place of each forbidden word.
    std::string GetFilterStr(const std::string& text) const;
    bool Validate(const std::string& text) const;

private:
    void AddWord(const std::string& word);

    /// The forbidden words that begin with the same character.
    struct WordGroup {
        std::string joinedPattern;  ///< most of the words, as one expression: "ab|ac"
        std::vector<engine::Regex> expressions;
    };
    std::unordered_map<char16_t, WordGroup> wordMap;
};

/// Finds words that players may not write. Those of the table "role" are forbidden in all texts, and those of
/// "roleName" in names. Both tables are read when this class is first used, so they must be loaded before
/// that. Main thread only.
class FilterText : public engine::Permanent {
public:
    static constexpr std::int32_t ROLE = 0, ROLE_NAME = 1;

    static const FilterText& GetInstance();

    /// Returns no value if `type` is neither ROLE nor ROLE_NAME.
    std::optional<std::string> GetFilterStr(const std::string& text, std::int32_t type) const;
    /// If isShieldSpace is true, a blank is forbidden, too.
    bool IsInvalid(const std::string& text, bool isShieldSpace, std::int32_t type) const;

private:
    FilterText();

    std::array<FilterMsg, 2> filters;
};

}  // namespace client
