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

/// Finds forbidden words, which may be regular expressions. There can be thousands, so a word is only
/// searched for when its first character occurs in the text.
class FilterMsg {
public:
    /// Compiles the words. Called once, before the first search.
    void CreateRegExpStr(const std::vector<std::string>& words);

    /// The text with a "*" in place of each forbidden word.
    std::string GetFilterStr(const std::string& text) const;
    bool Validate(const std::string& text) const;

private:
    void AddWord(const std::string& word);

    /// The words with the same first character.
    struct Words {
        std::string joined;  ///< most of the words, as one expression: "ab|ac"
        std::vector<engine::Regex> expressions;
    };
    std::unordered_map<char16_t, Words> wordMap;
};

/// What players may not write: the words of the tables "role" in any text, and "roleName" in names. They are
/// read at the first use; a table that comes later isn't seen. Main thread only.
class FilterText : public engine::Permanent {
public:
    static constexpr std::int32_t ROLE = 0, ROLE_NAME = 1;

    static const FilterText& GetInstance();

    /// None unless `type` is ROLE or ROLE_NAME.
    std::optional<std::string> GetFilterStr(const std::string& text, std::int32_t type) const;
    /// With isShieldSpace a blank is forbidden, too.
    bool IsInvalid(const std::string& text, bool isShieldSpace, std::int32_t type) const;

private:
    FilterText();

    std::array<FilterMsg, 2> filters;
};

}  // namespace client
