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

/// Finds forbidden words, which may be regular expressions. Only those are tried whose first character stands
/// in the text, so that thousands of them cost little.
class FilterMsg {
public:
    /// Compiles all of them, once.
    void CreateRegExpStr(const std::vector<std::string>& words);

    /// With a "*" in place of each.
    std::string GetFilterStr(const std::string& text) const;
    bool Validate(const std::string& text) const;

private:
    void AddWord(const std::string& word);

    /// Those with the same first character.
    struct Words {
        std::string joined;  ///< most of them: "ab|ac"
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

    /// None for a list that isn't there.
    std::optional<std::string> GetFilterStr(const std::string& text, std::int32_t type) const;
    /// With isShieldSpace a blank is forbidden, too.
    bool IsInvalid(const std::string& text, bool isShieldSpace, std::int32_t type) const;

private:
    FilterText();

    std::array<FilterMsg, 2> filters;
};

}  // namespace client
