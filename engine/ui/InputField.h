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

/// Lets the player write a line, which a label shows. It gets what is typed while its object has the focus. A
/// press gives the focus and puts the caret between two letters, so the object needs a collider. A drag
/// selects. Enter takes the focus away; if a handler gives it to another field, that one gets what is typed
/// next. Lengths and positions count UTF-16 units.
class InputField final : public WidgetContainer {
public:
    Handle<Label> label;

    const std::string& value() const { return ownValue; }
    /// Goes through the same checks as typed text, letter by letter.
    void value(std::string_view text);

    /// Shown while the value is empty.
    const std::string& defaultText() const { return ownDefault; }
    void defaultText(std::string text);

    Colour valueColour;
    Colour defaultColour{0.5f, 0.5f, 0.5f, 1};
    enum class InputType : std::int32_t {
        standard = 0,
        corrected = 1,  ///< as standard: there is no keyboard that corrects
        password = 2    ///< shows a dot for each character
    };
    InputType inputType = InputType::standard;

    int characterLimit = 0;  ///< 0: only the limit of all fields, 10,000
    enum class Check : std::int32_t {
        none = 0,
        integer = 1,       ///< digits, with a minus in front
        decimal = 2,       ///< the same with one point
        alphanumeric = 3,  ///< Latin letters and digits
        userName = 4,      ///< the same, in small letters
        name = 5,          ///< letters of any script, between them single blanks, hyphens and apostrophes
        fileName = 6       ///< all that every system allows in file names
    };
    Check check = Check::none;
    /// Replaces the check. Gets the text so far, the position and the character, and returns what to insert
    /// there; 0 for nothing.
    Callback<char32_t(const std::string&, int, char32_t)> validator;

    /// The listener is called after each change of the value. Adding it twice has no effect.
    void addChangeListener(VoidCallback listener);
    void removeChangeListener(const VoidCallback& listener);

    bool isFocused() const;
    void isFocused(bool focused);

    // Both are the place of the caret when nothing is selected.
    int selectionStart() const { return selected.start; }
    int selectionEnd() const { return selected.end; }
    void selectionStart(int position);
    void selectionEnd(int position);
    Colour selectionColour{1, 0.875f, 0.553f, 0.5f};

    /// Prepares the label. Happens by itself in the first frame; call it if the label is needed earlier.
    void start();

protected:
    void onStarted() override { start(); }
    void onUpdate() override;
    void onDisabled() override;
    bool capturesTouch() const override { return true; }
    void onFingerDown(const Vector2& place) override;
    void onFingerHeld(const Vector2& place) override;

private:
    struct Selection {
        int start = 0, end = 0;
    };

    /// Positions in the line that is shown, where each dot of a password counts 1.
    struct Marked {
        std::size_t caret, low, high;
        bool isUnderlined = false;  ///< the input method hasn't finished this text
    };

    static InputField* writer();
    static void dispatchTyping();

    int positionAt(const Vector2& place) const;

    void write(std::string_view letters);
    void press(Key key);
    void erase(int from, int to);
    void moveCaret(int position);
    void changed();

    void show();
    std::string visiblePart(const std::string& line, std::size_t caret);
    void showFocus(const std::string& visible, const Marked& marked);
    void tellWritingPlace(const Rect& caret) const;

    std::string ownValue;
    std::string ownDefault;
    Selection selected;
    std::optional<Vector2> pressedAt;  ///< where the finger came down; none once something is typed
    std::size_t firstShown = 0;        ///< the first position that is seen of a line longer than the label
    std::vector<VoidCallback> listeners;
    double lastMove = 0;  ///< when the caret moved last: it stays visible for a while then
};

}  // namespace engine
