#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A regular expression, compiled once and cheap to copy and to use again. "\w" means the letters of all
/// languages. Any thread may use it.
/// Some patterns take practically for ever on some texts. Such a search ends with an Error.
class Regex {
public:
    /// Throws FormatError when the pattern makes no sense. `patience` limits the length of a search, in units
    /// of about ten thousand steps.
    explicit Regex(std::string_view pattern, std::int32_t patience = 2000);

    /// In UTF-16 units, as in Text.h.
    struct Match {
        std::size_t start;
        std::size_t length;
        bool operator==(const Match&) const = default;
    };

    std::vector<Match> findAll(std::string_view text) const;

    /// `by` is inserted literally, also a "$1" in it.
    std::string replaceAll(std::string_view text, std::string_view by) const;

private:
    struct Compiled;
    std::shared_ptr<const Compiled> compiled;
};

}  // namespace engine
