#pragma once

#include "engine/core/Callback.h"
#include "engine/math/Colour.h"
#include "engine/ui/WidgetContainer.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Label;
struct Rect;

/// A text field with one line, which a label shows. The player can type while the field's object has the
/// focus. The object needs a collider: a press gives it the focus and sets the caret, and a drag selects
/// text. Enter takes the focus away; if a handler then gives it to another field, that field gets what is
/// typed next. Lengths and positions count UTF-16 units.
class InputField final : public WidgetContainer {
public:
    Handle<Label> label;

    const std::string& value() const { return ownValue; }
    /// Each character is checked as if the player had typed it.
    void value(std::string_view text);

    /// The text that is shown while the value is empty.
    const std::string& defaultText() const { return ownDefaultText; }
    void defaultText(std::string text);

    Colour valueColour;
    Colour defaultColour{0.5f, 0.5f, 0.5f, 1};
    enum class InputType : std::int32_t {
        standard = 0,
        corrected = 1,  ///< does the same as `standard`, since texts aren't corrected
        password = 2    ///< shows a dot for each character
    };
    InputType inputType = InputType::standard;

    int characterLimit = 0;  ///< 0: only the limit for all fields, which is 10,000
    enum class Check : std::int32_t {
        none = 0,
        integer = 1,       ///< digits, and a minus at the beginning
        decimal = 2,       ///< like `integer`, with one decimal point
        alphanumeric = 3,  ///< Latin letters and digits
        userName = 4,      ///< Latin letters and digits; capitals become small letters
        name = 5,          ///< letters of any language; after a letter also a blank, hyphen or apostrophe
        fileName = 6       ///< characters that all operating systems allow in file names
    };
    Check check = Check::none;
    /// If this is set, it is called instead of `check`, with the text so far, the position and the typed
    /// character. It returns the character to insert, or 0 for none.
    Callback<char32_t(const std::string&, int, char32_t)> validator;

    /// Adding a listener twice has no effect.
    void addChangeListener(VoidCallback listener);
    void removeChangeListener(const VoidCallback& listener);

    bool isFocused() const;
    void isFocused(bool hasFocus);

    // When nothing is selected, both are the position of the caret.
    int selectionStart() const { return selection.start; }
    int selectionEnd() const { return selection.end; }
    void selectionStart(int position);
    void selectionEnd(int position);
    Colour selectionColour{1, 0.875f, 0.553f, 0.5f};

    /// Prepares the label. The field calls this in its first frame; call it if you need the label earlier.
    void start();

protected:
    void onStarted() override { start(); }
    void onUpdate() override;
    void onDisabled() override;
    bool capturesTouch() const override { return true; }
    void onFingerDown(const Vector2& touchPosition) override;
    void onFingerHeld(const Vector2& touchPosition) override;

private:
    struct Selection {
        int start = 0, end = 0;
    };

    /// The caret and the selection, as positions in the line that the label shows. For a password, this line
    /// has one dot for each character.
    struct ShownSelection {
        std::size_t caret, rangeStart, rangeEnd;
        bool isUnderlined = false;  ///< `rangeStart` to `rangeEnd` is unfinished text of the input method
    };

    static InputField* updateFocusedField();
    static void dispatchTyping();

    int caretIndexAt(const Vector2& point) const;

    void insertText(std::string_view newText);
    void handleKey(Key key);
    void erase(int from, int to);
    void moveCaret(int position);
    void handleValueChange();

    void updateLabel();
    std::string visiblePart(const std::string& line, std::size_t caret);
    void showCaretAndSelection(const std::string& visibleText, const ShownSelection& shownSelection);
    void updateTextInputArea(const Rect& caretRect) const;

    std::string ownValue;
    std::string ownDefaultText;
    Selection selection;
    /// Where a finger has touched the field. Empty once something is typed.
    std::optional<Vector2> pressPosition;
    std::size_t firstVisibleIndex = 0;  ///< the first visible position, if the line is longer than the label
    std::vector<VoidCallback> listeners;
    double lastCaretMoveTime = 0;  ///< the blinking of the caret is counted from this time
};

}  // namespace engine
