#include "engine/ui/text/Markup.h"

#include "engine/core/Text.h"

#include <algorithm>

namespace engine {
namespace {

std::string toUtf8(std::u32string_view characters) {
    std::string bytes;
    for (const char32_t character : characters) bytes += text::fromCharacter(character);
    return bytes;
}

constexpr std::u32string_view linkTagPrefix = U"url=";

/// Reads the marks of a text one after the other, and stores the style that they have set so far.
class MarkupReader {
public:
    explicit MarkupReader(FormattedText& text) : text(text) {}

    /// Applies a mark, which is the text between two brackets. Returns false if it isn't a mark. This must be
    /// quick even for a long `mark`: if a text has thousands of "[" before the first "]", this is called for
    /// each "[".
    bool applyMark(std::u32string_view mark) {
        const bool isEnd = mark.starts_with(U'/');
        const std::u32string_view name = mark.substr(isEnd);
        if (name == U"b") {
            style.isBold = !isEnd;
        } else if (name == U"i") {
            style.isItalic = !isEnd;
        } else if (name == U"u") {
            style.isUnderlined = !isEnd;
        } else if (name == U"s") {
            style.isStrikethrough = !isEnd;
        } else if (mark == U"-") {
            if (!colourStack.empty()) {
                style.colour = colourStack.back();
                colourStack.pop_back();
            }
        } else if (mark == U"/url") {
            style.linkIndex = -1;
        } else if (mark.starts_with(linkTagPrefix)) {
            style.linkIndex = static_cast<int>(text.links.size());
            text.links.push_back(toUtf8(mark.substr(linkTagPrefix.size())));
        } else if (const auto colour = colourFromHex(toUtf8(mark.substr(0, 7)))) {
            colourStack.push_back(style.colour);
            style.colour = colour;
        } else {
            return false;
        }
        isStyleIndexValid = false;
        return true;
    }

    std::uint16_t styleIndex() {
        if (!isStyleIndexValid) {
            auto found = std::ranges::find(text.styles, style);
            // If there are too many styles, the last one replaces each further one.
            if (found == text.styles.end() && text.styles.size() < maxStyles)
                found = text.styles.insert(found, style);
            cachedStyleIndex = static_cast<std::uint16_t>(
                std::min<std::size_t>(found - text.styles.begin(), text.styles.size() - 1));
            isStyleIndexValid = true;
        }
        return cachedStyleIndex;
    }

private:
    static constexpr std::size_t maxStyles = 4096;

    FormattedText& text;
    FormattedText::Style style;
    std::vector<std::optional<Colour>> colourStack;
    std::uint16_t cachedStyleIndex =
        0;  ///< the index of `style` in `text.styles`, if isStyleIndexValid is true
    bool isStyleIndexValid = false;
};

}  // namespace

FormattedText FormattedText::read(std::string_view text) {
    return {text, true};
}
FormattedText FormattedText::plain(std::string_view text) {
    return {text, false};
}

FormattedText::FormattedText(std::string_view text, bool hasMarks) {
    const std::u32string allCharacters = text::toCharacters(text);
    characters.reserve(allCharacters.size());
    utf16Indices.reserve(allCharacters.size());
    styleIndices.reserve(allCharacters.size());
    MarkupReader reader(*this);
    std::uint32_t utf16Index = 0;
    std::size_t closingBracket = 0;  // index of the next ']', searched only once for all '[' before it
    for (std::size_t i = 0; i < allCharacters.size(); ++i) {
        if (hasMarks && allCharacters[i] == '[') {
            if (closingBracket <= i)
                closingBracket = std::min(allCharacters.find(U']', i), allCharacters.size());
            if (closingBracket < allCharacters.size() &&
                reader.applyMark({&allCharacters[i + 1], closingBracket - i - 1})) {
                for (; i < closingBracket; ++i) utf16Index += allCharacters[i] > 0xFFFF ? 2 : 1;
                ++utf16Index;
                continue;
            }
        }
        characters += allCharacters[i];
        utf16Indices.push_back(utf16Index);
        styleIndices.push_back(reader.styleIndex());
        utf16Index += allCharacters[i] > 0xFFFF ? 2 : 1;
    }
}

}  // namespace engine
