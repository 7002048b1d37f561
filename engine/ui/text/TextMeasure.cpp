#include "engine/ui/text/TextMeasure.h"

#include "engine/ui/Label.h"

namespace engine::textMeasure {
namespace {

TextSettings& settings() {
    static TextSettings& instance = *new TextSettings;
    return instance;
}

}  // namespace

void writeLike(const Label& label) {
    settings() = label.settings();
}

Vector2 size(std::string_view text) {
    return TextLayout(text, settings()).size();
}

std::vector<Character> places(std::string_view text) {
    std::vector<Character> characters;
    TextSettings all = settings();
    all.showsEllipsis = false;
    const TextLayout layout(text, all);
    for (const TextLayout::Letter& letter : layout.letters())
        characters.push_back(
            {{letter.place.x, letter.middle}, {letter.place.x + letter.width, letter.middle}, letter.unit});
    return characters;
}

}  // namespace engine::textMeasure
