#include "engine/ui/InputField.h"

#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRoot.h"

#include <glm/geometric.hpp>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/utext.h>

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

/// Lengths are in UTF-16 units.
int lengthOf(std::string_view text) {
    return static_cast<int>(text::length(text));
}
int lengthOf(char32_t character) {
    return character > 0xFFFF ? 2 : 1;
}

/// The index of the byte at which the previous character begins.
std::size_t before(std::string_view text, std::size_t byte) {
    while (byte > 0 && (text[--byte] & 0xC0) == 0x80) continue;
    return byte;
}

/// The nearest caret positions before and after a given one, as byte indices. The caret skips a joined emoji,
/// or a letter with its accents, as one character.
struct AdjacentCaretPositions {
    std::size_t before, behind;
};
AdjacentCaretPositions neighbours(std::string_view text, std::size_t byte) {
    UErrorCode status = U_ZERO_ERROR;
    const auto check = [&] {
        if (U_FAILURE(status)) throw Error("the caret can't move: {}", u_errorName(status));
    };
    static UBreakIterator* const characters = [&] {
        UBreakIterator* made = ubrk_open(UBRK_CHARACTER, "", nullptr, 0, &status);
        check();
        return made;
    }();
    UText view = UTEXT_INITIALIZER;
    utext_openUTF8(&view, text.data(), static_cast<std::int64_t>(text.size()), &status);
    ubrk_setUText(characters, &view, &status);
    check();
    const auto at = static_cast<std::int32_t>(byte);
    const std::int32_t last = ubrk_preceding(characters, at), next = ubrk_following(characters, at);
    utext_close(&view);
    return {last == UBRK_DONE ? 0 : static_cast<std::size_t>(last),
            next == UBRK_DONE ? text.size() : static_cast<std::size_t>(next)};
}

/// Applies a built-in check to a character that was typed at this byte index. Returns the character to
/// insert, or 0 if it isn't allowed there.
char32_t checked(InputField::Check check, std::string_view text, std::size_t byte, char32_t character) {
    const bool hasMinus = text.starts_with('-');
    switch (check) {
        case InputField::Check::none: return character;
        case InputField::Check::decimal:
            if (character == '.' && text.find('.') == std::string_view::npos) return character;
            [[fallthrough]];
        case InputField::Check::integer:
            if (byte == 0 && hasMinus) return 0;  // nothing may stand before the minus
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
            const bool isAfterLetter =
                byte > 0 && isLetter(text::characters(text.substr(last, byte - last))[0]);
            return isAfterLetter && (character == ' ' || character == '-' || character == '\'') ? character
                                                                                                : 0;
        }
        case InputField::Check::fileName:
            return std::u32string_view(U"\\/:*?\"<>|").find(character) == std::u32string_view::npos
                       ? character
                       : 0;
    }
    return character;
}

/// An invisible character. Appended to a text, it provides a position for the caret after the last letter.
constexpr const char* invisibleEndCharacter = "\u200B";

constexpr double blinkSeconds = 0.5;
constexpr int maxLineLength = 10'000;  // without a limit, players could paste whole books

}  // namespace

void InputField::start() {
    if (!label) return;
    label->hasMarks(false);  // otherwise players could colour their names with marks like [ff0000]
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
    ownDefaultText = std::move(text);
    show();
}

/// Replaces the selected text by `letters`, as far as the check and the length limit allow.
void InputField::write(std::string_view letters) {
    erase(selected.start, selected.end);
    std::size_t byte = text::byteOffset(ownValue, selected.start);
    int caret = selected.start, length = lengthOf(ownValue);
    const int limit = characterLimit > 0 ? std::min(characterLimit, maxLineLength) : maxLineLength;
    for (const char32_t character : text::characters(text::slice(letters, 0, maxLineLength))) {
        if (character < ' ' || character == 0x7F) continue;  // skips control characters, also line feeds
        if (length + lengthOf(character) > limit) break;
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
    lastCaretMoveTime = Clock::getInstance().realSeconds();
}

void InputField::press(Key key) {
    const bool hasSelection = selected.start != selected.end;
    const std::size_t caret = text::byteOffset(ownValue, selected.end);
    const auto last = [&] {
        return static_cast<int>(text::utf16Offset(ownValue, neighbours(ownValue, caret).before));
    };
    const auto next = [&] {
        return static_cast<int>(text::utf16Offset(ownValue, neighbours(ownValue, caret).behind));
    };
    switch (key) {
        case Key::backspace: return erase(selected.start, hasSelection ? selected.end : last());
        case Key::remove: return erase(selected.start, hasSelection ? selected.end : next());
        case Key::left: return moveCaret(last());
        case Key::right: return moveCaret(next());
        case Key::home: return moveCaret(0);
        case Key::end: return moveCaret(std::numeric_limits<int>::max());
        case Key::enter: return isFocused(false);
        default: return;
    }
}

/// Returns the field that has the focus, or null. If the focus has moved since the last call, this first ends
/// the input method's composition in the previous field.
InputField* InputField::writer() {
    static Handle<InputField>& last = *new Handle<InputField>;
    const Handle<SceneObject> object = focus::object();
    Handle<InputField> now = object ? object->get<InputField>() : nullptr;
    if (now && !now->isLive()) now = nullptr;
    if (now == last) return now.get();

    const Handle<InputField> before = std::exchange(last, now);
    Input& input = Input::getInstance();
    // This closes a phone's keyboard. It stays open if the focus has moved to another field.
    if (!now) input.textInputArea.reset();
    const std::string composed = input.endComposition();
    if (!before) return now.get();
    // The unfinished text of the input method stays in the previous field, where the player has seen it.
    const std::string old = before->ownValue;
    if (!composed.empty()) before->write(composed);
    before->ownValue == old ? before->show() : before->changed();
    return now && now->isFocused() ? now.get() : nullptr;
}

/// Sends everything that was typed to the field with the focus, one key after the other: Enter may move the
/// focus to another field, which then gets the rest.
void InputField::dispatchTyping() {
    static std::int64_t lastFrame = -1;
    const std::int64_t frame = Clock::getInstance().frameCount();
    if (std::exchange(lastFrame, frame) == frame) return;
    for (const Input::Typing& typing : Input::getInstance().typing()) {
        InputField* field = writer();
        if (!field) continue;
        guarded("input", [&] {
            const std::string old = field->ownValue;
            field->pressPosition.reset();
            typing.letters.empty() ? field->press(typing.key) : field->write(typing.letters);
            if (field->ownValue != old) field->changed();
        });
    }
    writer();
}

void InputField::onUpdate() {
    dispatchTyping();  // handles the typing for all fields; only the first call in a frame has an effect
    if (isFocused()) show();
}

/// The caret position that is nearest to the point `place`. If the point is left or right of the label, this
/// is the next hidden position, so that a long line scrolls while a finger is held there.
int InputField::caretIndexAt(const Vector2& place) const {
    if (!label || ownValue.empty()) return 0;
    const Vector3 there = label->transform().pointToLocal(transform().pointToWorld(Vector3(place, 0)));
    const Rect area = label->area();
    const Vector2 wanted(there.x - area.x, there.y - area.y - area.height);
    const std::string line = label->text() + invisibleEndCharacter;
    const TextLayout layout(line, label->settings());
    const auto& letters = layout.letters();
    const auto distance = [&](const TextLayout::Letter& letter) {
        return std::pair(std::abs(letter.middle - wanted.y), std::abs(letter.place.x - wanted.x));
    };
    const auto nearest = std::ranges::min_element(letters, {}, distance);
    if (nearest == letters.end()) return 0;
    const std::size_t shown = firstVisibleIndex + nearest->unit;
    std::size_t byte = 0;
    if (inputType == InputType::password)
        for (std::size_t dots = 0; dots < shown && byte < ownValue.size(); ++dots)
            byte += text::fromCharacter(text::characters(ownValue.substr(byte, 4))[0]).size();
    else
        byte = text::byteOffset(ownValue, shown);
    // The caret never stands inside a character that consists of several, like a joined emoji.
    const AdjacentCaretPositions beside = neighbours(ownValue, byte);
    if (byte > 0 && neighbours(ownValue, beside.before).behind != byte) byte = beside.before;
    if (wanted.x < 0) byte = beside.before;
    if (wanted.x > area.width) byte = beside.behind;
    return static_cast<int>(text::utf16Offset(ownValue, byte));
}

void InputField::onFingerDown(const Vector2& place) {
    const int position = caretIndexAt(place);
    const std::string composed = Input::getInstance().endComposition();
    if (!composed.empty()) {
        write(composed);
        return changed();
    }
    moveCaret(position);
    pressPosition = place;
}

void InputField::onFingerHeld(const Vector2& place) {
    // A finger always moves a little. Text is selected only when it has moved farther than this.
    constexpr float still = 4;
    const bool hasSelection = selected.start != selected.end;
    if (!pressPosition || (!hasSelection && glm::distance(place, *pressPosition) < still)) return;
    const int end = caretIndexAt(place);
    if (end == selected.end || !isFocused()) return;
    selected.end = end;
    lastCaretMoveTime = Clock::getInstance().realSeconds();
}

void InputField::onDisabled() {
    isFocused(false);
    writer();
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
    guarded("change of an input", [this] { notifyChange(); });
    // Iterates over a copy, since a listener may remove itself.
    for (const VoidCallback& listener : std::vector(listeners)) guarded("change of an input", listener);
}

void InputField::show() {
    if (!label) return;
    const bool hasFocus = isFocused();
    const auto hidden = [this](std::string_view text) {
        std::string shown;
        if (inputType != InputType::password) return shown = text;
        for (std::size_t i = text::characters(text).size(); i > 0; --i) shown += "●";
        return shown;
    };
    const auto shownIndexOf = [&](int position) {
        return text::length(hidden(text::slice(ownValue, 0, position)));
    };
    ShownSelection marked{.caret = shownIndexOf(selected.end),
                          .low = shownIndexOf(std::min(selected.start, selected.end)),
                          .high = shownIndexOf(std::max(selected.start, selected.end))};
    std::string line = hidden(ownValue);
    if (const std::string& composition = Input::getInstance().composition; hasFocus && !composition.empty()) {
        line.insert(text::byteOffset(line, marked.caret), composition);
        marked.low = marked.caret;
        marked.caret = marked.high = marked.low + text::length(composition);
        marked.isUnderlined = true;
    }

    const bool isLineEmpty = line.empty();
    if (hasFocus)
        line = visiblePart(line, marked.caret);
    else
        firstVisibleIndex = 0;
    label->showsEllipsis(!hasFocus && inputType != InputType::password);
    label->colour(isLineEmpty ? defaultColour : valueColour);
    label->text(isLineEmpty ? ownDefaultText : line);
    if (hasFocus)
        showCaretAndSelection(line, marked);
    else
        label->bars({});
}

/// Returns the part of a line that fits into the label and contains the caret.
std::string InputField::visiblePart(const std::string& line, std::size_t caret) {
    const bool isOneLine = label->lineLimit() == 1 && label->overflow() != Label::Overflow::resizeFreely &&
                           label->overflow() != Label::Overflow::shrink;
    if (!isOneLine) {
        firstVisibleIndex = 0;
        return line;
    }
    TextSettings unlimited = label->settings();
    unlimited.width = unlimited.height = std::numeric_limits<float>::infinity();
    unlimited.alignment = TextAlignment::left;
    // The whole line may be very long, so only the text near the caret is laid out. This number of characters
    // before and after the caret is more than the label can show.
    const std::size_t most =
        static_cast<std::size_t>(label->width()) * 5 / std::max(label->fontSize(), 1) + 9;
    const std::size_t begin =
        text::utf16Offset(line, text::byteOffset(line, caret > most ? caret - most : 0));
    std::string textNearCaret(text::slice(line, begin, caret - begin + most));
    const TextLayout layout(textNearCaret.append(invisibleEndCharacter), unlimited);
    const auto& letters = layout.letters();
    if (letters.empty()) return line;
    const auto shownIndexOf = [&](std::size_t unit) {
        const auto found =
            std::ranges::lower_bound(letters, unit < begin ? 0 : unit - begin, {}, &TextLayout::Letter::unit);
        return static_cast<std::size_t>(found - letters.begin());
    };
    const auto fits = [&](std::size_t from, std::size_t to) {
        return letters[to].place.x - letters[from].place.x <= static_cast<float>(label->width());
    };
    const std::size_t end = letters.size() - 1, wanted = std::min(shownIndexOf(caret), end);
    std::size_t first = std::min(shownIndexOf(firstVisibleIndex), wanted);
    while (first < wanted && !fits(first, wanted)) ++first;
    while (first > 0 && fits(first - 1, end)) --first;
    std::size_t last = first;
    while (last < end && fits(first, last + 1)) ++last;
    firstVisibleIndex = begin + letters[first].unit;
    return std::string(text::slice(line, firstVisibleIndex, letters[last].unit - letters[first].unit));
}

void InputField::showCaretAndSelection(const std::string& visible, const ShownSelection& marked) {
    const auto width = static_cast<float>(label->width()), height = static_cast<float>(label->height());
    Colour accent = selectionColour;
    accent.a *= 2;
    std::vector<Label::Bar> bars{{{0, -height - 1, width, 2}, accent, false}};
    const std::string line = visible + invisibleEndCharacter;
    const TextLayout layout(line, label->settings());
    const auto size = static_cast<float>(layout.fontSize());
    const double secondsSinceCaretMove = Clock::getInstance().realSeconds() - lastCaretMoveTime;
    const bool isCaretVisible = std::fmod(secondsSinceCaretMove, 2 * blinkSeconds) < blinkSeconds;
    for (const TextLayout::Letter& letter : layout.letters()) {
        const std::size_t unit = firstVisibleIndex + letter.unit;
        const Rect place{letter.place.x, letter.middle - size * 0.55f, letter.width, size * 1.1f};
        if (unit >= marked.low && unit < marked.high)
            bars.push_back(marked.isUnderlined
                               ? Label::Bar{{place.x, place.y, place.width, 1}, valueColour, true}
                               : Label::Bar{place, selectionColour, false});
        if (unit != marked.caret) continue;
        // The caret has a small distance from the letters where there is room: at both ends and before a
        // blank.
        const std::string_view next = text::slice(line, letter.unit, 1);
        const bool isBeforeSpace = next == " " || next == invisibleEndCharacter;
        const float gap = letter.unit == 0 ? -2 : isBeforeSpace ? 2 : 0;
        if (isCaretVisible) bars.push_back({{place.x + gap, place.y, 1, place.height}, accent, true});
        updateTextInputArea(place);
    }
    label->bars(std::move(bars));
}

/// Reports the caret's position to the input method, which shows its suggestions there.
void InputField::updateTextInputArea(const Rect& caret) const {
    const Rect area = label->area();
    const Handle<UiRoot> root = object().getFromSelfOrParents<UiRoot>();
    if (!root) return;
    const auto labelToScreen = [&](float x, float y) {
        return root->worldToScreen(
            label->transform().pointToWorld({area.x + x, area.y + area.height + y, 0}));
    };
    const Vector2 low = labelToScreen(caret.x, caret.y),
                  high = labelToScreen(caret.x, caret.y + caret.height);
    Input::getInstance().textInputArea = Rect{low.x, low.y, 1, high.y - low.y};
}

}  // namespace engine
