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
std::size_t previousCharacterStart(std::string_view text, std::size_t byteIndex) {
    while (byteIndex > 0 && (text[--byteIndex] & 0xC0) == 0x80) continue;
    return byteIndex;
}

/// The nearest caret positions before and after a given one, as byte indices. The caret skips a joined emoji,
/// or a letter with its accents, as one character.
struct AdjacentCaretPositions {
    std::size_t previous, next;
};
AdjacentCaretPositions adjacentCaretPositions(std::string_view text, std::size_t byteIndex) {
    UErrorCode status = U_ZERO_ERROR;
    const auto checkStatus = [&] {
        if (U_FAILURE(status)) throw Error("the caret can't move: {}", u_errorName(status));
    };
    static UBreakIterator* const characterIterator = [&] {
        UBreakIterator* iterator = ubrk_open(UBRK_CHARACTER, "", nullptr, 0, &status);
        checkStatus();
        return iterator;
    }();
    UText view = UTEXT_INITIALIZER;
    utext_openUTF8(&view, text.data(), static_cast<std::int64_t>(text.size()), &status);
    ubrk_setUText(characterIterator, &view, &status);
    checkStatus();
    const auto position = static_cast<std::int32_t>(byteIndex);
    const std::int32_t previous = ubrk_preceding(characterIterator, position),
                       next = ubrk_following(characterIterator, position);
    utext_close(&view);
    return {previous == UBRK_DONE ? 0 : static_cast<std::size_t>(previous),
            next == UBRK_DONE ? text.size() : static_cast<std::size_t>(next)};
}

/// Applies a built-in check to a character that was typed at this byte index. Returns the character to
/// insert, or 0 if it isn't allowed there.
char32_t filteredCharacter(InputField::Check check, std::string_view text, std::size_t byteIndex,
                           char32_t character) {
    const bool hasMinus = text.starts_with('-');
    switch (check) {
        case InputField::Check::none: return character;
        case InputField::Check::decimal:
            if (character == '.' && text.find('.') == std::string_view::npos) return character;
            [[fallthrough]];
        case InputField::Check::integer:
            if (byteIndex == 0 && hasMinus) return 0;  // nothing may stand before the minus
            return isDigit(character) || (character == '-' && byteIndex == 0) ? character : 0;
        case InputField::Check::alphanumeric:
            return isAsciiLetter(character) || isDigit(character) ? character : 0;
        case InputField::Check::userName:
            if (isAsciiLetter(character)) return character | 0x20;
            return isDigit(character) ? character : 0;
        case InputField::Check::name: {
            const auto isLetter = [](char32_t candidate) {
                return u_isalpha(static_cast<UChar32>(candidate)) != 0;
            };
            if (isLetter(character)) return character;
            const std::size_t previousStart = previousCharacterStart(text, byteIndex);
            const bool isAfterLetter =
                byteIndex > 0 &&
                isLetter(text::toCharacters(text.substr(previousStart, byteIndex - previousStart))[0]);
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

/// An invisible character. Appended to a text, it provides a position for the caret after the last character.
constexpr const char* invisibleEndCharacter = "\u200B";

constexpr double blinkSeconds = 0.5;
constexpr int maxLineLength = 10'000;  // without a limit, players could paste whole books

}  // namespace

void InputField::start() {
    if (!label) return;
    label->hasMarks(false);  // otherwise players could colour their names with marks like [ff0000]
    updateLabel();
}

void InputField::value(std::string_view text) {
    if (text == ownValue) return;
    const std::string oldValue = std::exchange(ownValue, {});
    selection = {};
    insertText(text);
    if (ownValue != oldValue)
        handleValueChange();
    else
        updateLabel();
}

void InputField::defaultText(std::string text) {
    ownDefaultText = std::move(text);
    updateLabel();
}

/// Replaces the selected text by `newText`, as far as the check and the length limit allow.
void InputField::insertText(std::string_view newText) {
    erase(selection.start, selection.end);
    std::size_t byteIndex = text::byteOffset(ownValue, selection.start);
    int caret = selection.start, length = lengthOf(ownValue);
    const int maxLength = characterLimit > 0 ? std::min(characterLimit, maxLineLength) : maxLineLength;
    for (const char32_t character : text::toCharacters(text::slice(newText, 0, maxLineLength))) {
        if (character < ' ' || character == 0x7F) continue;  // skips control characters, also line feeds
        if (length + lengthOf(character) > maxLength) break;
        const char32_t acceptedCharacter = validator
                                               ? validator(ownValue, caret, character)
                                               : filteredCharacter(check, ownValue, byteIndex, character);
        if (acceptedCharacter == 0) continue;
        const std::string inserted = text::fromCharacter(acceptedCharacter);
        ownValue.insert(byteIndex, inserted);
        byteIndex += inserted.size();
        caret += lengthOf(acceptedCharacter);
        length += lengthOf(acceptedCharacter);
    }
    moveCaret(caret);
}

void InputField::erase(int from, int to) {
    if (from > to) std::swap(from, to);
    const std::size_t startByte = text::byteOffset(ownValue, from);
    ownValue.erase(startByte, text::byteOffset(ownValue, to) - startByte);
    moveCaret(from);
}

void InputField::moveCaret(int position) {
    selection.start = selection.end = std::clamp(position, 0, lengthOf(ownValue));
    lastCaretMoveTime = Clock::getInstance().realSeconds();
}

void InputField::handleKey(Key key) {
    const bool hasSelection = selection.start != selection.end;
    const std::size_t caretByteIndex = text::byteOffset(ownValue, selection.end);
    const auto previousPosition = [&] {
        return static_cast<int>(
            text::utf16Offset(ownValue, adjacentCaretPositions(ownValue, caretByteIndex).previous));
    };
    const auto nextPosition = [&] {
        return static_cast<int>(
            text::utf16Offset(ownValue, adjacentCaretPositions(ownValue, caretByteIndex).next));
    };
    switch (key) {
        case Key::backspace: return erase(selection.start, hasSelection ? selection.end : previousPosition());
        case Key::remove: return erase(selection.start, hasSelection ? selection.end : nextPosition());
        case Key::left: return moveCaret(previousPosition());
        case Key::right: return moveCaret(nextPosition());
        case Key::home: return moveCaret(0);
        case Key::end: return moveCaret(std::numeric_limits<int>::max());
        case Key::enter: return isFocused(false);
        default: return;
    }
}

/// Returns the field that has the focus, or null. If the focus has moved since the last call, this first ends
/// the input method's composition in the previous field.
InputField* InputField::updateFocusedField() {
    static Handle<InputField>& lastField = *new Handle<InputField>;
    const Handle<SceneObject> object = focus::object();
    Handle<InputField> focusedField = object ? object->get<InputField>() : nullptr;
    if (focusedField && !focusedField->isLive()) focusedField = nullptr;
    if (focusedField == lastField) return focusedField.get();

    const Handle<InputField> previousField = std::exchange(lastField, focusedField);
    Input& input = Input::getInstance();
    // This closes a phone's keyboard. It stays open if the focus has moved to another field.
    if (!focusedField) input.textInputArea.reset();
    const std::string composedText = input.endComposition();
    if (!previousField) return focusedField.get();
    // The unfinished text of the input method stays in the previous field, where the player has seen it.
    const std::string oldValue = previousField->ownValue;
    if (!composedText.empty()) previousField->insertText(composedText);
    previousField->ownValue == oldValue ? previousField->updateLabel() : previousField->handleValueChange();
    return focusedField && focusedField->isFocused() ? focusedField.get() : nullptr;
}

/// Sends everything that was typed to the field with the focus, one key after the other: Enter may move the
/// focus to another field, which then gets the rest.
void InputField::dispatchTyping() {
    static std::int64_t lastFrame = -1;
    const std::int64_t frame = Clock::getInstance().frameCount();
    if (std::exchange(lastFrame, frame) == frame) return;
    for (const Input::TypingEvent& typingEvent : Input::getInstance().typingEvents()) {
        InputField* field = updateFocusedField();
        if (!field) continue;
        runGuarded("input", [&] {
            const std::string oldValue = field->ownValue;
            field->pressPosition.reset();
            typingEvent.characters.empty() ? field->handleKey(typingEvent.key)
                                           : field->insertText(typingEvent.characters);
            if (field->ownValue != oldValue) field->handleValueChange();
        });
    }
    updateFocusedField();
}

void InputField::onUpdate() {
    dispatchTyping();  // handles the typing for all fields; only the first call in a frame has an effect
    if (isFocused()) updateLabel();
}

/// The caret position that is nearest to `point`. If the point is left or right of the label, this
/// is the next hidden position, so that a long line scrolls while a finger is held there.
int InputField::caretIndexAt(const Vector2& point) const {
    if (!label || ownValue.empty()) return 0;
    const Vector3 labelPoint = label->transform().pointToLocal(transform().pointToWorld(Vector3(point, 0)));
    const Rect area = label->area();
    const Vector2 targetPoint(labelPoint.x - area.x, labelPoint.y - area.y - area.height);
    const std::string line = label->text() + invisibleEndCharacter;
    const TextLayout layout(line, label->settings());
    const auto& characters = layout.characters();
    const auto distance = [&](const TextLayout::Character& character) {
        return std::pair(std::abs(character.lineMiddle - targetPoint.y),
                         std::abs(character.position.x - targetPoint.x));
    };
    const auto nearest = std::ranges::min_element(characters, {}, distance);
    if (nearest == characters.end()) return 0;
    const std::size_t shownIndex = firstVisibleIndex + nearest->utf16Index;
    std::size_t byteIndex = 0;
    if (inputType == InputType::password)
        for (std::size_t dots = 0; dots < shownIndex && byteIndex < ownValue.size(); ++dots)
            byteIndex += text::fromCharacter(text::toCharacters(ownValue.substr(byteIndex, 4))[0]).size();
    else
        byteIndex = text::byteOffset(ownValue, shownIndex);
    // The caret never stands inside a character that consists of several, like a joined emoji.
    const AdjacentCaretPositions adjacent = adjacentCaretPositions(ownValue, byteIndex);
    if (byteIndex > 0 && adjacentCaretPositions(ownValue, adjacent.previous).next != byteIndex)
        byteIndex = adjacent.previous;
    if (targetPoint.x < 0) byteIndex = adjacent.previous;
    if (targetPoint.x > area.width) byteIndex = adjacent.next;
    return static_cast<int>(text::utf16Offset(ownValue, byteIndex));
}

void InputField::onFingerDown(const Vector2& touchPosition) {
    const int position = caretIndexAt(touchPosition);
    const std::string composedText = Input::getInstance().endComposition();
    if (!composedText.empty()) {
        insertText(composedText);
        return handleValueChange();
    }
    moveCaret(position);
    pressPosition = touchPosition;
}

void InputField::onFingerHeld(const Vector2& touchPosition) {
    // A finger always moves a little. Text is selected only when it has moved farther than this.
    constexpr float maxStillDistance = 4;
    const bool hasSelection = selection.start != selection.end;
    if (!pressPosition || (!hasSelection && glm::distance(touchPosition, *pressPosition) < maxStillDistance))
        return;
    const int end = caretIndexAt(touchPosition);
    if (end == selection.end || !isFocused()) return;
    selection.end = end;
    lastCaretMoveTime = Clock::getInstance().realSeconds();
}

void InputField::onDisabled() {
    isFocused(false);
    updateFocusedField();
}

bool InputField::isFocused() const {
    return focus::object() == &object();
}

void InputField::isFocused(bool hasFocus) {
    if (hasFocus == isFocused()) return;
    focus::give(hasFocus ? Handle<SceneObject>(object()) : nullptr);
}

void InputField::selectionStart(int position) {
    selection.start = std::clamp(position, 0, lengthOf(ownValue));
}
void InputField::selectionEnd(int position) {
    selection.end = std::clamp(position, 0, lengthOf(ownValue));
}

void InputField::addChangeListener(VoidCallback listener) {
    if (std::ranges::find(listeners, listener) == listeners.end()) listeners.push_back(std::move(listener));
}
void InputField::removeChangeListener(const VoidCallback& listener) {
    std::erase(listeners, listener);
}

void InputField::handleValueChange() {
    updateLabel();
    runGuarded("change of an input", [this] { notifyChange(); });
    // Iterates over a copy, since a listener may remove itself.
    for (const VoidCallback& listener : std::vector(listeners)) runGuarded("change of an input", listener);
}

void InputField::updateLabel() {
    if (!label) return;
    const bool hasFocus = isFocused();
    const auto maskedText = [this](std::string_view text) {
        std::string masked;
        if (inputType != InputType::password) return masked = text;
        for (std::size_t i = text::toCharacters(text).size(); i > 0; --i) masked += "●";
        return masked;
    };
    const auto shownIndexOf = [&](int position) {
        return text::length(maskedText(text::slice(ownValue, 0, position)));
    };
    ShownSelection shownSelection{.caret = shownIndexOf(selection.end),
                                  .rangeStart = shownIndexOf(std::min(selection.start, selection.end)),
                                  .rangeEnd = shownIndexOf(std::max(selection.start, selection.end))};
    std::string line = maskedText(ownValue);
    if (const std::string& composition = Input::getInstance().composition; hasFocus && !composition.empty()) {
        line.insert(text::byteOffset(line, shownSelection.caret), composition);
        shownSelection.rangeStart = shownSelection.caret;
        shownSelection.caret = shownSelection.rangeEnd =
            shownSelection.rangeStart + text::length(composition);
        shownSelection.isUnderlined = true;
    }

    const bool isLineEmpty = line.empty();
    if (hasFocus)
        line = visiblePart(line, shownSelection.caret);
    else
        firstVisibleIndex = 0;
    label->showsEllipsis(!hasFocus && inputType != InputType::password);
    label->colour(isLineEmpty ? defaultColour : valueColour);
    label->text(isLineEmpty ? ownDefaultText : line);
    if (hasFocus)
        showCaretAndSelection(line, shownSelection);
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
    TextSettings unlimitedSettings = label->settings();
    unlimitedSettings.width = unlimitedSettings.height = std::numeric_limits<float>::infinity();
    unlimitedSettings.alignment = TextAlignment::left;
    // The whole line may be very long, so only the text near the caret is laid out. This number of characters
    // before and after the caret is more than the label can show.
    const std::size_t maxVisibleCharacters =
        static_cast<std::size_t>(label->width()) * 5 / std::max(label->fontSize(), 1) + 9;
    const std::size_t sliceStart = text::utf16Offset(
        line, text::byteOffset(line, caret > maxVisibleCharacters ? caret - maxVisibleCharacters : 0));
    std::string textNearCaret(text::slice(line, sliceStart, caret - sliceStart + maxVisibleCharacters));
    const TextLayout layout(textNearCaret.append(invisibleEndCharacter), unlimitedSettings);
    const auto& characters = layout.characters();
    if (characters.empty()) return line;
    const auto characterIndexOf = [&](std::size_t shownIndex) {
        const auto found =
            std::ranges::lower_bound(characters, shownIndex < sliceStart ? 0 : shownIndex - sliceStart, {},
                                     &TextLayout::Character::utf16Index);
        return static_cast<std::size_t>(found - characters.begin());
    };
    const auto fits = [&](std::size_t from, std::size_t to) {
        return characters[to].position.x - characters[from].position.x <= static_cast<float>(label->width());
    };
    const std::size_t end = characters.size() - 1, caretCharacter = std::min(characterIndexOf(caret), end);
    std::size_t firstCharacter = std::min(characterIndexOf(firstVisibleIndex), caretCharacter);
    while (firstCharacter < caretCharacter && !fits(firstCharacter, caretCharacter)) ++firstCharacter;
    while (firstCharacter > 0 && fits(firstCharacter - 1, end)) --firstCharacter;
    std::size_t lastCharacter = firstCharacter;
    while (lastCharacter < end && fits(firstCharacter, lastCharacter + 1)) ++lastCharacter;
    firstVisibleIndex = sliceStart + characters[firstCharacter].utf16Index;
    return std::string(
        text::slice(line, firstVisibleIndex,
                    characters[lastCharacter].utf16Index - characters[firstCharacter].utf16Index));
}

void InputField::showCaretAndSelection(const std::string& visibleText, const ShownSelection& shownSelection) {
    const auto width = static_cast<float>(label->width()), height = static_cast<float>(label->height());
    Colour caretColour = selectionColour;
    caretColour.a *= 2;
    std::vector<Label::Bar> bars{{{0, -height - 1, width, 2}, caretColour, false}};
    const std::string line = visibleText + invisibleEndCharacter;
    const TextLayout layout(line, label->settings());
    const auto size = static_cast<float>(layout.fontSize());
    const double secondsSinceCaretMove = Clock::getInstance().realSeconds() - lastCaretMoveTime;
    const bool isCaretVisible = std::fmod(secondsSinceCaretMove, 2 * blinkSeconds) < blinkSeconds;
    for (const TextLayout::Character& character : layout.characters()) {
        const std::size_t shownIndex = firstVisibleIndex + character.utf16Index;
        const Rect rect{character.position.x, character.lineMiddle - size * 0.55f, character.width,
                        size * 1.1f};
        if (shownIndex >= shownSelection.rangeStart && shownIndex < shownSelection.rangeEnd)
            bars.push_back(shownSelection.isUnderlined
                               ? Label::Bar{{rect.x, rect.y, rect.width, 1}, valueColour, true}
                               : Label::Bar{rect, selectionColour, false});
        if (shownIndex != shownSelection.caret) continue;
        // The caret has a small distance from the characters where there is room: at both ends and before a
        // blank.
        const std::string_view nextCharacter = text::slice(line, character.utf16Index, 1);
        const bool isBeforeSpace = nextCharacter == " " || nextCharacter == invisibleEndCharacter;
        const float gap = character.utf16Index == 0 ? -2 : isBeforeSpace ? 2 : 0;
        if (isCaretVisible) bars.push_back({{rect.x + gap, rect.y, 1, rect.height}, caretColour, true});
        updateTextInputArea(rect);
    }
    label->bars(std::move(bars));
}

/// Reports the caret's position to the input method, which shows its suggestions there.
void InputField::updateTextInputArea(const Rect& caretRect) const {
    const Rect area = label->area();
    const Handle<UiRoot> root = object().getFromSelfOrParents<UiRoot>();
    if (!root) return;
    const auto labelToScreen = [&](float x, float y) {
        return root->worldToScreen(
            label->transform().pointToWorld({area.x + x, area.y + area.height + y, 0}));
    };
    const Vector2 bottom = labelToScreen(caretRect.x, caretRect.y),
                  top = labelToScreen(caretRect.x, caretRect.y + caretRect.height);
    Input::getInstance().textInputArea = Rect{bottom.x, bottom.y, 1, top.y - bottom.y};
}

}  // namespace engine
