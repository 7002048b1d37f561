#pragma once

#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/math/Colour.h"
#include "engine/math/Vector.h"

#include <string_view>

/// Reads the words of one line of text, one after the other. What follows "#" is a comment.
class Words {
public:
    explicit Words(std::string_view line) : rest(line.substr(0, line.find('#'))) {}

    bool isEmpty() {
        rest = engine::text::trim(rest);
        return rest.empty();
    }
    std::string_view next() {
        if (isEmpty()) throw engine::FormatError("a word is missing");
        const std::string_view word = rest.substr(0, rest.find_first_of(" \t"));
        rest.remove_prefix(word.size());
        return word;
    }
    /// True if the next word is a pair like "wall=stone".
    bool nextIsPair() {
        return !isEmpty() && rest.substr(0, rest.find_first_of(" \t")).find('=') != rest.npos;
    }
    float number() { return engine::readNumber<float>(next()); }
    float numberOr(float usual) { return isEmpty() ? usual : number(); }
    engine::Vector3 vector() {
        const float x = number(), y = number();
        return {x, y, number()};
    }
    engine::Colour colour() {
        const std::string_view digits = next();
        if (const auto colour = engine::colourFromHex(digits)) return *colour;
        throw engine::FormatError("a colour is written as FFCC88, not {}", digits);
    }

private:
    std::string_view rest;
};
