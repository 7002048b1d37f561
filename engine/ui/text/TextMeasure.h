#pragma once

#include "engine/math/Vector.h"

#include <cstddef>
#include <string_view>
#include <vector>

namespace engine {

class Label;

/// How large would a text be? One set of settings for everybody who asks, taken from the label that it is
/// meant for:
///
///     textMeasure::writeLike(label);
///     const float width = textMeasure::size("12,000").x;
namespace textMeasure {

/// The label may change afterwards; this doesn't follow.
void writeLike(const Label& label);

Vector2 size(std::string_view text);

struct Character {
    // At the middle of its line, from the upper left corner of the label, y upward.
    Vector2 left;
    Vector2 right;
    std::size_t index;  ///< in the text with its marks, in UTF-16 units
};
/// Blanks too; marks and line feeds have no place.
std::vector<Character> places(std::string_view text);

}  // namespace textMeasure
}  // namespace engine
