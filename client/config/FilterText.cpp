#include "client/config/FilterText.h"

#include "client/config/ConfigManager.h"
#include "client/config/tables/RoleConfigData.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

#include <algorithm>
#include <bitset>
#include <string_view>

namespace client {
namespace {

using engine::Regex;

/// Limits the search for one word, in units of about ten thousand steps, see engine::Regex. A normal word
/// needs far less, even in a long text.
constexpr std::int32_t maxTimePerWord = 20;

std::string escaped(const std::string& word, std::string_view specialCharacters) {
    std::string pattern;
    for (const char letter : word) {
        if (specialCharacters.find(letter) != specialCharacters.npos) pattern += '\\';
        pattern += letter;
    }
    return pattern;
}

/// True if the word can't be joined with other words in one expression: it could make that expression
/// invalid, match an empty text before the other words are tried, or make the search endless.
bool needsSeparateRegex(const std::string& word) {
    return word.find_first_of("\\[]{}*+?^$") != word.npos || word.starts_with('|') || word.ends_with('|') ||
           word.find("||") != word.npos;
}

/// All matches that aren't empty. The list is empty if the search takes too long.
std::vector<Regex::Match> findWords(const Regex& expression, const std::string& text) {
    try {
        auto matches = expression.findAll(text);
        std::erase_if(matches, [](const Regex::Match& match) { return match.length == 0; });
        return matches;
    } catch (const engine::Error& error) {
        engine::log::warn("a forbidden word takes too long to find in {} bytes: {}", text.size(),
                          error.what());
        return {};
    }
}

std::string masked(const std::string& text, const std::vector<Regex::Match>& matches) {
    const std::u16string units = engine::text::toUtf16Units(text);
    std::u16string result;
    std::size_t copiedLength = 0;
    for (const Regex::Match& match : matches) {
        result.append(units, copiedLength, match.start - copiedLength) += u'*';
        copiedLength = match.start + match.length;
    }
    return engine::text::fromUtf16Units(result.append(units, copiedLength));
}

}  // namespace

void FilterMsg::CreateRegExpStr(const std::vector<std::string>& words) {
    for (const std::string& word : words) AddWord(word);
    for (auto& [firstCharacter, group] : wordMap)
        if (!group.joinedPattern.empty())
            group.expressions.emplace_back(std::exchange(group.joinedPattern, {}));
}

void FilterMsg::AddWord(const std::string& word) {
    if (word.empty()) return;
    WordGroup& group = wordMap[engine::text::toUtf16Units(word).front()];
    // Parentheses are taken literally. All other characters keep their meaning in regular expressions.
    std::string pattern = escaped(word, "()");
    if (needsSeparateRegex(word)) {
        try {
            group.expressions.emplace_back(pattern, maxTimePerWord);
            return;
        } catch (const engine::FormatError&) {
            // A word that isn't a valid expression, like "+1", is taken literally.
            pattern = escaped(word, "\\[](){}*+?^$.|");
        }
    }
    group.joinedPattern += (group.joinedPattern.empty() ? "" : "|") + pattern;
}

std::string FilterMsg::GetFilterStr(const std::string& text) const {
    std::string result = text;
    std::u16string units = engine::text::toUtf16Units(text);
    std::bitset<0x10000> triedCharacters;
    triedCharacters.set(u'*');
    while (true) {
        const auto next = std::ranges::find_if(units, [&](char16_t unit) { return !triedCharacters[unit]; });
        if (next == units.end()) return result;
        triedCharacters.set(*next);
        const auto group = wordMap.find(*next);
        if (group == wordMap.end()) continue;
        for (const Regex& expression : group->second.expressions)
            if (const auto matches = findWords(expression, result); !matches.empty()) {
                result = masked(result, matches);
                units = engine::text::toUtf16Units(result);
            }
    }
}

bool FilterMsg::Validate(const std::string& text) const {
    return GetFilterStr(text) != text;
}

const FilterText& FilterText::GetInstance() {
    static const FilterText& instance = *new FilterText;
    return instance;
}

FilterText::FilterText() {
    const char* const tableNames[] = {"role", "roleName"};
    for (std::size_t i = 0; i < filters.size(); ++i)
        if (const auto table = ConfigManager::getInstance().getConfig<RoleConfigData>(tableNames[i]))
            filters[i].CreateRegExpStr(table->list);
}

std::optional<std::string> FilterText::GetFilterStr(const std::string& text, std::int32_t type) const {
    if (type != ROLE && type != ROLE_NAME) return std::nullopt;
    return filters[static_cast<std::size_t>(type)].GetFilterStr(text);
}

bool FilterText::IsInvalid(const std::string& text, bool isShieldSpace, std::int32_t type) const {
    if (type != ROLE && type != ROLE_NAME) return false;
    return (isShieldSpace && text.find(' ') != text.npos) ||
           filters[static_cast<std::size_t>(type)].Validate(text);
}

}  // namespace client
