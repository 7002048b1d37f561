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

/// Copies the settings of the label. Later changes of the label have no effect here.
void writeLike(const Label& label);

Vector2 size(std::string_view text);

struct Character {
    // The ends of the character at half the height of its line, from the label's upper left corner, y upward.
    Vector2 left;
    Vector2 right;
    std::size_t index;  ///< position in the text with its marks, in UTF-16 units
};
/// The positions of all characters, including blanks. Marks and line feeds have none.
std::vector<Character> places(std::string_view text);

}  // namespace textMeasure
}  // namespace engine
