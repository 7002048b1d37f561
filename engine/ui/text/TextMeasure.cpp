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

std::vector<Character> characterPositions(std::string_view text) {
    std::vector<Character> characters;
    TextSettings fullTextSettings = settings();
    fullTextSettings.showsEllipsis = false;
    const TextLayout layout(text, fullTextSettings);
    for (const TextLayout::Character& character : layout.characters())
        characters.push_back({{character.position.x, character.lineMiddle},
                              {character.position.x + character.width, character.lineMiddle},
                              character.utf16Index});
    return characters;
}

}  // namespace engine::textMeasure
