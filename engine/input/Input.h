#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class TouchPhase { began = 0, moved = 1, stationary = 2, ended = 3, cancelled = 4 };

struct Touch {
    int finger = 0;  ///< the lowest number that was free when it came down
    TouchPhase phase = TouchPhase::began;
    Vector2 position;
};

/// Letters and digits are their characters: Key('a'), Key('1'). The other numbers are the window library's.
enum class Key : std::int32_t {
    backspace = 8,
    enter = 13,
    escape = 27,  ///< also Android's back key
    remove = 127,
    f1 = 0x4000003A,
    f2,
    f3,
    f4,
    f5,
    f6,
    f7,
    f8,
    f9,
    f10,
    f11,
    f12,
    home = 0x4000004A,
    end = 0x4000004D,
    right = 0x4000004F,
    left,
    down,
    up
};

/// From a name like "escape", "a" or "f1".
std::optional<Key> keyNamed(std::string_view name);

/// How the device is turning. A desktop has no gyroscope, unless a recording sets one.
struct Gyroscope {
    bool isPresent = false;
    bool isOn = false;
    Vector3 turnRate;  ///< about each axis, in radians per second, without drift; zeros while it is off
};

/// The player's touches, mouse and keys, as a state that doesn't change during a frame. Positions are pixels
/// from the lower left. Main thread only.
class Input : public Permanent {
public:
    static Input& getInstance();

    /// The mouse, or the first finger. It stays where it was last.
    Vector2 pointer() const { return pointerPosition; }
    /// The left mouse button or the first finger is down.
    bool isPointerDown() const;

    /// In the order in which they came down. On phones the left mouse button is a finger, too.
    const std::vector<Touch>& touches() const { return fingers; }
    /// If false, a finger that comes down while another one is there is ignored.
    bool isMultiTouch = true;

    /// The key went down in this frame. In a fixed step: since the step before, so that no press is missed or
    /// seen twice.
    bool wentDown(Key key) const;
    /// All key presses of this frame, for code that handles them one by one.
    const std::vector<Key>& keyPresses() const { return presses; }

    /// What changes the text that somebody writes, in the order of typing: letters, which an input method may
    /// have put together, or else a key, which is repeated while it is held.
    struct Typing {
        std::string letters;
        Key key{};
    };
    const std::vector<Typing>& typing() const { return typed; }
    /// What the input method is still putting together.
    std::string composition;
    /// Returns the composition as it is, and makes the input method begin anew.
    std::string endComposition();
    bool wantsNewComposition = false;  ///< until the window has passed it on to the input method
    /// Where on the screen text is written; empty when nobody writes. On phones this opens the keyboard.
    std::optional<Rect> textInputArea;

    Gyroscope gyroscope;

    /// For the window, recordings and tests. What they report counts from the next frame on. A tap that
    /// begins and ends between two frames takes two frames.
    static constexpr std::int64_t mouse = -1;
    void report(std::int64_t finger, TouchPhase phase, Vector2 position);
    enum class KeyChange { wentDown, repeated };
    void report(Key key, KeyChange change = KeyChange::wentDown);
    void reportTextInput(std::string letters);

    /// To be called at the start of each frame. Applies what was reported since the last one.
    void beginFrame();

private:
    struct Report {
        std::int64_t finger;
        TouchPhase phase;
        Vector2 position;
    };
    struct KeyPress {
        Key key;
        std::int64_t fixedStep;  ///< the step in which wentDown() is true
    };

    struct Hand {
        std::int64_t source;  ///< the reported number
        Touch touch;
    };

    Input() = default;
    bool take(const Report& report);
    int freeNumber() const;

    Vector2 pointerPosition;
    std::vector<Hand> hands;
    std::vector<Touch> fingers;
    std::vector<Key> presses;
    std::vector<Typing> typed;
    std::vector<KeyPress> pressesForSteps;

    std::vector<Report> waiting;
    std::vector<Key> waitingKeys;
    std::vector<Typing> waitingTyping;
};

}  // namespace engine
