#pragma once

#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/math/Colour.h"
#include "engine/math/Vector.h"

#include <string_view>

/// Reads the words of one line of text, one after the other. What follows "#" is a comment.
class WordReader {
public:
    explicit WordReader(std::string_view line) : remainingText(line.substr(0, line.find('#'))) {}

    bool isEmpty() {
        remainingText = engine::text::trim(remainingText);
        return remainingText.empty();
    }
    std::string_view next() {
        if (isEmpty()) throw engine::FormatError("a word is missing");
        const std::string_view word = remainingText.substr(0, remainingText.find_first_of(" \t"));
        remainingText.remove_prefix(word.size());
        return word;
    }
    /// True if the next word is a pair like "wall=stone".
    bool nextIsPair() {
        return !isEmpty() &&
               remainingText.substr(0, remainingText.find_first_of(" \t")).find('=') != remainingText.npos;
    }
    float nextNumber() { return engine::readNumber<float>(next()); }
    float nextNumberOr(float defaultValue) { return isEmpty() ? defaultValue : nextNumber(); }
    engine::Vector3 nextVector() {
        const float x = nextNumber(), y = nextNumber();
        return {x, y, nextNumber()};
    }
    engine::Colour nextColour() {
        const std::string_view digits = next();
        if (const auto colour = engine::colourFromHex(digits)) return *colour;
        throw engine::FormatError("a colour is written as FFCC88, not {}", digits);
    }

private:
    std::string_view remainingText;
};
