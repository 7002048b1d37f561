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

/// Plain labels and buttons for developers, over everything else. They are made anew in each pass, so there
/// is nothing to keep and nothing to clean up:
///
///     void ErrorList::onDeveloperWindow(std::optional<Key> pressed) {
///         DeveloperWindow gui(pressed);
///         if (gui.button({10, 5, 120, 30}, "Errors")) isOpen = true;
///         if (!isOpen) return;
///         place = gui.window(place, "Errors", [&] {
///             scrolled = gui.scrollView(scrolled, gui.room().y - 35, [&] {
///                 for (const std::string& line : lines) gui.label(line);
///             });
///             gui.space(5);
///             if (gui.button("Close", {100, 30})) isOpen = false;
///         });
///     }
///
/// Places are pixels from the upper left corner of the screen, or of the window in which they lie, y
/// downward. Controls that are given no place lie one below the other. In a pass for a key, nothing is drawn
/// and no button is pressed.
class DeveloperWindow {
public:
    explicit DeveloperWindow(std::optional<Key> pressed);

    // These apply to everything that is drawn after they were set.
    Colour colour;
    int labelSize = 20;
    int buttonSize = 16;
    TextAlignment alignment = TextAlignment::left;  ///< of labels

    void label(const Rect& place, std::string_view text);
    /// As wide as there is room, and as high as it needs.
    void label(std::string_view text);

    /// True in the pass in which it is pressed.
    bool button(const Rect& place, std::string_view text);
    bool button(std::string_view text, const Vector2& size);

    void space(float height) { inner.next.y += height; }
    /// What is left below the last thing that was laid out.
    Vector2 room() const;

    /// A window that can be dragged by its title. Each needs a title of its own. Returns its current place.
    Rect window(const Rect& place, std::string_view title, const std::function<void()>& contents);
    /// Shows a part of the contents, which may be higher than this view and can be dragged. `position` is how
    /// far they are scrolled. Returns the current one.
    Vector2 scrollView(const Vector2& position, float height, const std::function<void()>& contents);

    /// Whether a point of the screen, in pixels from the lower left, lies on what was drawn in the last
    /// frame.
    static bool covers(const Vector2& point);

private:
    struct Area {
        Rect place;    ///< on the screen
        Vector2 next;  ///< in it, where the next thing comes
    };

    Rect onScreen(const Rect& place) const;
    Rect takeRoom(const Vector2& size);
    void write(const Rect& place, std::string_view text, int size, TextAlignment alignment, float lift);

    const bool isDrawing;
    Area inner;
};

}  // namespace engine
