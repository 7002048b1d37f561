#include "engine/core/Regex.h"

#include "engine/core/Error.h"
#include "engine/core/Text.h"

#include <unicode/regex.h>

namespace engine {
namespace {

icu::UnicodeString asUnicodeString(const std::u16string& units) {
    if (units.size() > (1u << 30)) throw Error("a text of {} characters is too long to search", units.size());
    return {false, units.data(), static_cast<std::int32_t>(units.size())};
}

}  // namespace

struct Regex::CompiledPattern {
    std::unique_ptr<icu::RegexPattern> pattern;
    std::int32_t timeLimit;

    std::vector<Match> findMatches(const std::u16string& units) const {
        UErrorCode status = U_ZERO_ERROR;
        const icu::UnicodeString text = asUnicodeString(units);
        const std::unique_ptr<icu::RegexMatcher> matcher(pattern->matcher(text, status));
        if (matcher) matcher->setTimeLimit(timeLimit, status);
        std::vector<Match> matches;
        while (U_SUCCESS(status) && matcher->find(status)) {
            const std::int32_t start = matcher->start(status);
            matches.push_back(
                {static_cast<std::size_t>(start), static_cast<std::size_t>(matcher->end(status) - start)});
        }
        if (U_FAILURE(status)) throw Error("a search was given up: {}", u_errorName(status));
        return matches;
    }
};

Regex::Regex(std::string_view pattern, std::int32_t timeLimit) {
    const std::u16string units = text::toUtf16Units(pattern);
    UParseError errorPosition{};
    UErrorCode status = U_ZERO_ERROR;
    auto newPattern = std::make_shared<CompiledPattern>();
    newPattern->timeLimit = timeLimit;
    newPattern->pattern.reset(icu::RegexPattern::compile(asUnicodeString(units), 0, errorPosition, status));
    if (U_FAILURE(status))
        throw FormatError("no regular expression: {} at {}", u_errorName(status), errorPosition.offset);
    compiledPattern = std::move(newPattern);
}

std::vector<Regex::Match> Regex::findAll(std::string_view text) const {
    return compiledPattern->findMatches(text::toUtf16Units(text));
}

std::string Regex::replaceAll(std::string_view text, std::string_view replacement) const {
    const std::u16string units = text::toUtf16Units(text);
    std::string result;
    std::size_t copiedEnd = 0;
    for (const Match& match : compiledPattern->findMatches(units)) {
        result += text::fromUtf16Units(std::u16string_view(units).substr(copiedEnd, match.start - copiedEnd));
        result += replacement;
        copiedEnd = match.start + match.length;
    }
    if (copiedEnd == 0 && result.empty()) return std::string(text);
    return result + text::fromUtf16Units(std::u16string_view(units).substr(copiedEnd));
}

}  // namespace engine
