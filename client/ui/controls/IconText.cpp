#include "client/ui/controls/IconText.h"

#include "client/config/views/LuaConfigUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/ui/text/TextMeasure.h"

#include <algorithm>
#include <vector>

namespace client {
namespace {

using engine::Vector2;

constexpr std::string_view codeDelimiter = "丨";

/// The blanks in a text that leave room for an icon.
struct IconGap {
    std::string itemCode;
    std::size_t start;  ///< `start` and `end` are counted in UTF-16 units
    std::size_t end;
};

/// Replaces each item code like "丨30103丨" by `space`, and returns the positions of these spaces.
std::vector<IconGap> replaceIconCodes(std::string& text, const std::string& space) {
    std::vector<IconGap> gaps;
    std::size_t position = 0;
    while ((position = text.find(codeDelimiter, position)) != text.npos) {
        const std::size_t numberStart = position + codeDelimiter.size();
        const std::size_t numberEnd =
            std::min(text.find_first_not_of("0123456789", numberStart), text.size());
        if (!std::string_view(text).substr(numberEnd).starts_with(codeDelimiter)) {
            position = numberStart;
            continue;
        }
        const std::size_t start = engine::text::length(std::string_view(text).substr(0, position));
        gaps.push_back(
            {text.substr(numberStart, numberEnd - numberStart), start, start + engine::text::length(space)});
        text.replace(position, numberEnd + codeDelimiter.size() - position, space);
        position += space.size();
    }
    return gaps;
}

/// The positions of the characters of a text, as a label shows them.
class CharacterPositions {
public:
    CharacterPositions(const TextField& label, const std::string& text) {
        const engine::Rect area = label.widget->area();
        upperLeftCorner = {area.x, area.y + area.height};
        width = area.width;
        label.updateQuilText();
        characters = engine::textMeasure::characterPositions(text);
    }

    bool isVisible(std::size_t index) const { return find(index) != characters.end(); }
    /// Whether the gap ends before the right edge of the label. Labels don't move blanks to a new line, so a
    /// gap may extend past that edge.
    bool fitsInLine(const IconGap& gap) const {
        const auto last = find(gap.end - 1);
        return last == characters.end() || last->right.x <= width + 0.5f;
    }
    /// The total width of the visible characters. It gets smaller if the label cuts off or shrinks its text.
    float visibleWidth() const {
        float sum = 0;
        for (const auto& character : characters) sum += character.right.x - character.left.x;
        return sum;
    }
    /// The middle of the character at `index`, or of the last visible one if that character isn't visible.
    Vector2 at(std::size_t index) const {
        if (characters.empty()) return upperLeftCorner;
        const auto found = find(index);
        const auto& character = found == characters.end() ? characters.back() : *found;
        return upperLeftCorner + (character.left + character.right) / 2.0f;
    }

private:
    std::vector<engine::textMeasure::Character>::const_iterator find(std::size_t index) const {
        return std::ranges::find(characters, index, &engine::textMeasure::Character::index);
    }

    Vector2 upperLeftCorner;  ///< the upper left corner of the label, relative to its pivot
    float width;
    std::vector<engine::textMeasure::Character> characters;
};

/// Moves each icon that doesn't fit into its line to the next line, unless characters would disappear or
/// shrink because of that. Returns whether any icon was moved.
bool wrapIcons(const TextField& label, CharacterPositions positions, std::string& text,
               std::vector<IconGap>& gaps) {
    const std::size_t originalSize = text.size();
    for (auto gap = gaps.begin(); gap != gaps.end(); ++gap) {
        const std::size_t gapByteOffset = engine::text::byteOffset(text, gap->start);
        if (positions.fitsInLine(*gap) || gapByteOffset == 0 || text[gapByteOffset - 1] == '\n') continue;
        std::string wrappedText = text;
        const CharacterPositions wrappedPositions(label, wrappedText.insert(gapByteOffset, 1, '\n'));
        if (wrappedPositions.visibleWidth() < positions.visibleWidth() - 0.5f) break;
        positions = wrappedPositions;
        text = wrappedText;
        std::for_each(gap, gaps.end(), [](IconGap& movedGap) { ++movedGap.start, ++movedGap.end; });
    }
    return text.size() > originalSize;
}

Vector2 iconCentre(const IconGap& gap, const CharacterPositions& positions, std::int32_t iconW,
                   std::int32_t fontSize) {
    const Vector2 firstBlank = positions.at(gap.start);
    const Vector2 nextCharacter = positions.at(gap.end);
    const auto halfIconWidth = static_cast<float>(iconW / 2);
    if (!positions.isVisible(gap.end)) return {firstBlank.x + halfIconWidth, firstBlank.y};
    if (!positions.isVisible(gap.start)) return {nextCharacter.x - halfIconWidth, nextCharacter.y};
    // The character after the gap may be in the next line.
    const float offsetX = nextCharacter.x < firstBlank.x
                              ? halfIconWidth
                              : (nextCharacter.x - firstBlank.x - static_cast<float>(fontSize / 2)) / 2;
    return {firstBlank.x + offsetX, firstBlank.y};
}

}  // namespace

void IconText::show(const std::shared_ptr<TextField>& label) const {
    for (engine::SceneObject& child : label->mainContent()->children())
        WindowMananger::returnToPool(child.transform());
    std::string text = content;
    std::vector<IconGap> gaps = replaceIconCodes(text, space);
    label->text(text);
    if (gaps.empty() || !label->widget) return;

    CharacterPositions positions(*label, text);
    if (wrapIcons(*label, positions, text, gaps)) {
        label->text(text);
        positions = CharacterPositions(*label, text);
    }
    const bool isScaled = iconScale != -1;
    for (const IconGap& gap : gaps) {
        // The label may cut the text off. Icons after that point aren't shown either.
        if (!positions.isVisible(gap.start) && gap.start < engine::text::length(text)) break;
        const auto id = engine::tryReadNumber<std::int32_t>(gap.itemCode);
        const ConfigPath row{"tb_item", id ? ConfigPathStep(*id) : ConfigPathStep(gap.itemCode)};
        const std::string& iconName = LuaConfigUtil::getConfigString(row / "icon");
        const Vector2 centre = iconCentre(gap, positions, iconW, label->fontSize());
        const auto image = UICreate::createUIAtlasImage(
            label->mainContent(), LuaConfigUtil::getConfigString(row / "atlas"),
            iconName.empty() ? gap.itemCode : iconName, static_cast<std::int32_t>(centre.x),
            offsetY + static_cast<std::int32_t>(centre.y), isScaled ? 0 : iconW, isScaled ? 0 : iconH);
        image->name(gap.itemCode);
        if (isScaled) image->setScale(iconScale, iconScale);
        image->setDepth(label->depth());
    }
}

}  // namespace client
