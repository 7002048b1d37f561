#pragma once

#include "engine/math/Vector.h"

#include <cstddef>
#include <string_view>
#include <vector>

namespace engine {

class Label;

/// Measures a text without showing it. All callers share one set of settings, which writeLike() takes from
/// the label that the text is meant for:
///
///     textMeasure::writeLike(label);
///     const float width = textMeasure::size("12,000").x;
namespace textMeasure {

/// Copies the label's font, size and other settings. If the label changes later, call this again.
void writeLike(const Label& label);

Vector2 size(std::string_view text);

struct Character {
    // The left and right end of the character, in the middle of the line's height. Both are relative to the
    // label's upper left corner, with y upward.
    Vector2 left;
    Vector2 right;
    std::size_t index;  ///< position in the text with its formatting marks, in UTF-16 units
};
/// The positions of all characters that fit into the label, including blanks, but not of line feeds and
/// formatting marks like [b].
std::vector<Character> characterPositions(std::string_view text);

}  // namespace textMeasure
}  // namespace engine
