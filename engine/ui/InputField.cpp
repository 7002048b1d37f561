#include "engine/ui/InputField.h"

#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRoot.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {
namespace {

bool isAsciiLetter(char32_t character) {
    return (character | 0x20) >= 'a' && (character | 0x20) <= 'z';
}
bool isDigit(char32_t character) {
    return character >= '0' && character <= '9';
}

/// In UTF-16 units.
int lengthOf(std::string_view text) {
    return static_cast<int>(text::length(text));
}
int lengthOf(char32_t character) {
    return character > 0xFFFF ? 2 : 1;
}

/// The byte at which the character before this one begins, or the one behind it.
std::size_t before(std::string_view text, std::size_t byte) {
    while (byte > 0 && (text[--byte] & 0xC0) == 0x80) continue;
    return byte;
}
std::size_t behind(std::string_view text, std::size_t byte) {
    while (byte < text.size() && ++byte < text.size() && (text[byte] & 0xC0) == 0x80) continue;
    return byte;
}

/// What one of the built-in checks makes of a character that is to come at this byte.
char32_t checked(InputField::Check check, std::string_view text, std::size_t byte, char32_t character) {
    const bool hasMinus = text.starts_with('-');
    switch (check) {
        case InputField::Check::none: return character;
        case InputField::Check::decimal:
            if (character == '.' && text.find('.') == std::string_view::npos) return character;
            [[fallthrough]];
        case InputField::Check::integer:
            if (byte == 0 && hasMinus) return 0;  // nothing stands before it
            return isDigit(character) || (character == '-' && byte == 0) ? character : 0;
        case InputField::Check::alphanumeric:
            return isAsciiLetter(character) || isDigit(character) ? character : 0;
        case InputField::Check::userName:
            if (isAsciiLetter(character)) return character | 0x20;
            return isDigit(character) ? character : 0;
        case InputField::Check::name: {
            const auto isLetter = [](char32_t any) { return u_isalpha(static_cast<UChar32>(any)) != 0; };
            if (isLetter(character)) return character;
            const std::size_t last = before(text, byte);
            const bool isBehindLetter =
                byte > 0 && isLetter(text::characters(text.substr(last, byte - last))[0]);
            return isBehindLetter && (character == ' ' || character == '-' || character == '\'') ? character
                                                                                                 : 0;
        }
        case InputField::Check::fileName:
            return std::u32string_view(U"\\/:*?\"<>|").find(character) == std::u32string_view::npos
                       ? character
                       : 0;
    }
    return character;
}

constexpr double blinkSeconds = 0.5;

}  // namespace

void InputField::start() {
    if (!label) return;
    label->hasMarks(false);  // or players could colour their names
    show();
}

void InputField::value(std::string_view text) {
    if (text == ownValue) return;
    const std::string old = std::exchange(ownValue, {});
    selected = {};
    write(text);
    if (ownValue != old)
        changed();
    else
        show();
}

void InputField::defaultText(std::string text) {
    ownDefault = std::move(text);
    show();
}

/// In place of the selection.
void InputField::write(std::string_view letters) {
    erase(selected.start, selected.end);
    std::size_t byte = text::byteOffset(ownValue, selected.start);
    int caret = selected.start, length = lengthOf(ownValue);
    for (const char32_t character : text::characters(letters)) {
        if (character < ' ' || character == 0x7F) continue;  // there is one line only
        if (characterLimit > 0 && length + lengthOf(character) > characterLimit) continue;
        const char32_t accepted =
            validator ? validator(ownValue, caret, character) : checked(check, ownValue, byte, character);
        if (accepted == 0) continue;
        const std::string inserted = text::fromCharacter(accepted);
        ownValue.insert(byte, inserted);
        byte += inserted.size();
        caret += lengthOf(accepted);
        length += lengthOf(accepted);
    }
    moveCaret(caret);
}

void InputField::erase(int from, int to) {
    if (from > to) std::swap(from, to);
    const std::size_t begin = text::byteOffset(ownValue, from);
    ownValue.erase(begin, text::byteOffset(ownValue, to) - begin);
    moveCaret(from);
}

void InputField::moveCaret(int position) {
    selected.start = selected.end = std::clamp(position, 0, lengthOf(ownValue));
    lastMove = Clock::getInstance().realSeconds();
}

void InputField::press(Key key) {
    const bool hasSelection = selected.start != selected.end;
    const std::size_t caret = text::byteOffset(ownValue, selected.end);
    const auto unitAt = [this](std::size_t byte) {
        return static_cast<int>(text::unitOffset(ownValue, byte));
    };
    const int last = unitAt(before(ownValue, caret)), next = unitAt(behind(ownValue, caret));
    switch (key) {
        case Key::backspace: return erase(selected.start, hasSelection ? selected.end : last);
        case Key::remove: return erase(selected.start, hasSelection ? selected.end : next);
        case Key::left: return moveCaret(last);
        case Key::right: return moveCaret(next);
        case Key::home: return moveCaret(0);
        case Key::end: return moveCaret(std::numeric_limits<int>::max());
        case Key::enter: return isFocused(false);
        default: return;
    }
}

void InputField::onUpdate() {
    const bool isWriting = isFocused();
    if (!isWriting && !wasWriting) return;
    if (isWriting) {
        const std::string old = ownValue;
        for (const Input::Typing& typing : Input::getInstance().typing())
            typing.letters.empty() ? press(typing.key) : write(typing.letters);
        if (ownValue != old) changed();
    } else {
        Input::getInstance().writingPlace.reset();
    }
    wasWriting = isWriting;
    show();
}

void InputField::onDisabled() {
    if (!isFocused() && !wasWriting) return;
    isFocused(false);
    Input::getInstance().writingPlace.reset();
    wasWriting = false;
}

bool InputField::isFocused() const {
    return focus::object() == &object();
}

void InputField::isFocused(bool focused) {
    if (focused == isFocused()) return;
    focus::give(focused ? Handle<SceneObject>(object()) : nullptr);
}

void InputField::selectionStart(int position) {
    selected.start = std::clamp(position, 0, lengthOf(ownValue));
}
void InputField::selectionEnd(int position) {
    selected.end = std::clamp(position, 0, lengthOf(ownValue));
}

void InputField::addChangeListener(VoidCallback listener) {
    if (std::ranges::find(listeners, listener) == listeners.end()) listeners.push_back(std::move(listener));
}
void InputField::removeChangeListener(const VoidCallback& listener) {
    std::erase(listeners, listener);
}

void InputField::changed() {
    show();
    // A copy, since a listener may remove itself.
    for (const VoidCallback& listener : std::vector(listeners)) guarded("change of an input", listener);
}

void InputField::show() {
    if (!label) return;
    const bool isWriting = isFocused();
    const auto hidden = [this](std::string_view text) {
        return isPassword ? std::string(text::characters(text).size(), '*') : std::string(text);
    };
    const auto placeOf = [&](int position) {
        return text::length(hidden(text::slice(ownValue, 0, position)));
    };
    Marked marked{.caret = placeOf(selected.end),
                  .low = placeOf(std::min(selected.start, selected.end)),
                  .high = placeOf(std::max(selected.start, selected.end))};
    std::string line = hidden(ownValue);
    if (const std::string& composition = Input::getInstance().composition;
        isWriting && !composition.empty()) {
        line.insert(text::byteOffset(line, marked.caret), composition);
        marked.low = marked.caret;
        marked.caret = marked.high = marked.low + text::length(composition);
        marked.isUnderlined = true;
    }

    const std::string visible = visiblePart(line, isWriting ? marked.caret : 0);
    label->colour(line.empty() ? defaultColour : valueColour);
    label->text(line.empty() ? ownDefault : visible);
    if (isWriting)
        showCaret(visible, marked);
    else
        label->bars({});
}

/// As much of a line as the label can show, with the caret in it.
std::string InputField::visiblePart(const std::string& line, std::size_t caret) {
    const bool isOneLine = label->lineLimit() == 1 && label->overflow() != Label::Overflow::resizeFreely &&
                           label->overflow() != Label::Overflow::shrink;
    if (!isOneLine) return line;
    TextSettings unlimited = label->settings();
    unlimited.width = unlimited.height = std::numeric_limits<float>::infinity();
    unlimited.alignment = TextAlignment::left;
    // The blank stands where the caret would be behind the last letter.
    const TextLayout layout(line + ' ', unlimited);
    const auto& letters = layout.letters();
    if (letters.empty()) return line;
    const auto placeOf = [&](std::size_t unit) {
        const auto found = std::ranges::lower_bound(letters, unit, {}, &TextLayout::Letter::unit);
        return static_cast<std::size_t>(found - letters.begin());
    };
    const auto fits = [&](std::size_t from, std::size_t to) {
        return letters[to].place.x - letters[from].place.x <= static_cast<float>(label->width());
    };
    const std::size_t end = letters.size() - 1, wanted = std::min(placeOf(caret), end);
    std::size_t first = std::min(placeOf(firstShown), wanted);
    while (!fits(first, wanted)) ++first;
    while (first > 0 && fits(first - 1, end)) --first;
    std::size_t last = first;
    while (last < end && fits(first, last + 1)) ++last;
    firstShown = letters[first].unit;
    return std::string(text::slice(line, firstShown, letters[last].unit - firstShown));
}

void InputField::showCaret(const std::string& visible, const Marked& marked) {
    std::vector<Label::Bar> bars;
    const TextLayout layout(visible + ' ', label->settings());
    const auto size = static_cast<float>(layout.letterSize());
    const double sinceMove = Clock::getInstance().realSeconds() - lastMove;
    const bool isCaretLit = std::fmod(sinceMove, 2 * blinkSeconds) < blinkSeconds;
    for (const TextLayout::Letter& letter : layout.letters()) {
        const std::size_t unit = firstShown + letter.unit;
        const Rect place{letter.place.x, letter.middle - size * 0.55f, letter.width, size * 1.1f};
        if (unit >= marked.low && unit < marked.high)
            bars.push_back(marked.isUnderlined
                               ? Label::Bar{{place.x, place.y, place.width, 1}, valueColour, true}
                               : Label::Bar{place, selectionColour, false});
        if (unit != marked.caret) continue;
        if (isCaretLit) bars.push_back({{place.x, place.y, 1, place.height}, valueColour, true});
        tellWritingPlace(place);
    }
    label->bars(std::move(bars));
}

/// So that the input method shows its choices beside the caret.
void InputField::tellWritingPlace(const Rect& caret) const {
    const Rect area = label->area();
    const Handle<UiRoot> root = object().getHereOrAbove<UiRoot>();
    if (!root) return;
    const auto onScreen = [&](float x, float y) {
        return root->toScreen(label->transform().pointToWorld({area.x + x, area.y + area.height + y, 0}));
    };
    const Vector2 low = onScreen(caret.x, caret.y), high = onScreen(caret.x, caret.y + caret.height);
    Input::getInstance().writingPlace = Rect{low.x, low.y, 1, high.y - low.y};
}

}  // namespace engine
