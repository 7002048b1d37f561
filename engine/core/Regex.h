#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A regular expression, which is compiled once and can then be used and copied cheaply. "\w" matches the
/// letters of all languages. Any thread may use it. A search that takes too long is stopped and throws an
/// Error.
class Regex {
public:
    /// Throws FormatError if the pattern is invalid. A search may take about `timeLimit` * 10,000 steps.
    explicit Regex(std::string_view pattern, std::int32_t timeLimit = 2000);

    /// The place of a match in the text, in UTF-16 units, as in Text.h.
    struct Match {
        std::size_t start;
        std::size_t length;
        bool operator==(const Match&) const = default;
    };

    std::vector<Match> findAll(std::string_view text) const;

    /// `replacement` is inserted literally, even if it contains "$1".
    std::string replaceAll(std::string_view text, std::string_view replacement) const;

private:
    struct CompiledPattern;
    std::shared_ptr<const CompiledPattern> compiledPattern;
};

}  // namespace engine
