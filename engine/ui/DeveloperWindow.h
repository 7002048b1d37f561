#pragma once

#include "engine/input/Input.h"
#include "engine/math/Colour.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector.h"
#include "engine/ui/text/TextLayout.h"

#include <functional>
#include <optional>
#include <string_view>

namespace engine {

/// Plain labels and buttons for developers, drawn over everything else. They are created again in each frame,
/// so there is nothing to keep and nothing to clean up:
///
///     void ErrorList::onDeveloperWindow(std::optional<Key> pressed) {
///         DeveloperWindow gui(pressed);
///         if (gui.button({10, 5, 120, 30}, "Errors")) isOpen = true;
///         if (!isOpen) return;
///         windowRect = gui.window(windowRect, "Errors", [&] {
///             scrollPosition = gui.scrollView(scrollPosition, gui.freeSpace().y - 35, [&] {
///                 for (const std::string& line : lines) gui.label(line);
///             });
///             gui.space(5);
///             if (gui.button("Close", {100, 30})) isOpen = false;
///         });
///     }
///
/// Positions are pixels from the upper left corner of the screen or, in a window or scroll view, from that of
/// its contents, with y downward. Controls without a position are placed one below the other.
///
/// If `pressed` is a key, nothing is drawn and button() returns false, see Component::onDeveloperWindow().
class DeveloperWindow {
public:
    explicit DeveloperWindow(std::optional<Key> pressed);

    // These apply to all texts that are drawn after they were set. labelSize and buttonFontSize are font
    // sizes.
    Colour colour;
    int labelSize = 20;
    int buttonFontSize = 16;
    TextAlignment alignment = TextAlignment::left;  ///< of the text in labels

    void label(const Rect& rect, std::string_view text);
    /// A label below the last control. It takes the whole width, and the height that its text needs.
    void label(std::string_view text);

    /// Returns true in the frame in which the button is pressed.
    bool button(const Rect& rect, std::string_view text);
    bool button(std::string_view text, const Vector2& size);

    void space(float height) { currentArea.nextControlPosition.y += height; }
    /// The free space below the last control.
    Vector2 freeSpace() const;

    /// Draws a window, which can be dragged by its title. Returns its current position, to be passed in the
    /// next frame. Each window needs a title of its own.
    Rect window(const Rect& rect, std::string_view title, const std::function<void()>& contents);
    /// Draws a view through which a part of the contents is visible, and which scrolls when it is dragged.
    /// Returns the current scroll position, to be passed as `position` in the next frame.
    Vector2 scrollView(const Vector2& position, float height, const std::function<void()>& contents);

    /// Whether a developers' window or button was drawn at this point of the screen in the last frame. The
    /// point is in pixels from the lower left corner.
    static bool covers(const Vector2& point);

private:
    struct Area {
        Rect screenRect;              ///< the area on the screen
        Vector2 nextControlPosition;  ///< counted from the corner of `screenRect`
    };

    Rect windowToScreen(const Rect& rect) const;
    Rect reserveArea(const Vector2& size);
    void drawText(const Rect& rect, std::string_view text, int size, TextAlignment alignment,
                  float verticalAlignment);

    const bool isDrawing;
    Area currentArea;
};

}  // namespace engine
