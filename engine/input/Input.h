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
    int finger = 0;  ///< the lowest number that no other finger had when this one came down
    TouchPhase phase = TouchPhase::began;
    Vector2 position;
};

/// The value of a letter or digit key is its character: Key('a'), Key('1'). All other values are those of the
/// window library.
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

/// Finds a key by a name like "escape", "a" or "f1".
std::optional<Key> keyNamed(std::string_view name);

/// Measures how the device is rotating. A desktop has no gyroscope, but simulated input can set these values.
struct Gyroscope {
    bool isPresent = false;
    bool isOn = false;
    /// The speed of the rotation about each axis, in radians per second. Zeros while the gyroscope is off.
    Vector3 rotationRate;
};

/// The player's touches, mouse and keys, as a state that doesn't change during a frame. Positions are pixels
/// from the lower left corner. Main thread only.
class Input : public Permanent {
public:
    static Input& getInstance();

    /// The position of the mouse or of the first finger. It stays the same after the finger was lifted.
    Vector2 pointer() const { return pointerPosition; }
    /// True while the left mouse button or the first finger is down.
    bool isPointerDown() const;

    /// All touches, in the order in which the fingers came down. On phones, the left mouse button counts as a
    /// finger, too.
    const std::vector<Touch>& touches() const { return currentTouches; }
    /// If false, a finger that comes down while another one is on the screen is ignored.
    bool isMultiTouch = true;

    /// True if the key was pressed in this frame. In onFixedStep(), it is true if the key was pressed since
    /// the previous fixed step, so that no press is missed or counted twice.
    bool wentDown(Key key) const;
    /// All key presses of this frame, for code that handles them one by one.
    const std::vector<Key>& keyPresses() const { return pressedKeys; }

    /// An event while the player types a text: either characters, which an input method may have composed, or
    /// a key. A key that is held down is reported again and again.
    struct TypingEvent {
        std::string characters;
        Key key{};
    };
    const std::vector<TypingEvent>& typingEvents() const { return currentTypingEvents; }
    /// The text that the input method is still composing, like Latin letters that will become Chinese
    /// characters.
    std::string composition;
    /// Returns the composition as it is and clears it. The input method then starts a new one.
    std::string endComposition();
    bool needsNewComposition = false;  ///< tells the window to end the input method's composition
    /// The area of the screen where the player types; empty if he doesn't. On phones, setting it opens the
    /// keyboard.
    std::optional<Rect> textInputArea;

    Gyroscope gyroscope;

    /// The window, recordings of input and tests call reportTouch(), reportKey() and reportTextInput(). The
    /// input takes effect in the next frame. If a finger comes down and is lifted between two frames, the
    /// lifting takes effect one frame later. `mouseFinger` is the finger number of the mouse.
    static constexpr std::int64_t mouseFinger = -1;
    void reportTouch(std::int64_t finger, TouchPhase phase, Vector2 position);
    enum class KeyChange { wentDown, repeated };
    void reportKey(Key key, KeyChange change = KeyChange::wentDown);
    void reportTextInput(std::string characters);

    /// Must be called at the start of each frame. Applies what was reported since the previous frame.
    void beginFrame();

private:
    struct TouchReport {
        std::int64_t finger;
        TouchPhase phase;
        Vector2 position;
    };
    struct KeyPress {
        Key key;
        std::int64_t fixedStep;  ///< the fixed step in which wentDown() returns true
    };

    /// A finger on the screen, or the mouse.
    struct TrackedFinger {
        std::int64_t reportedFinger;  ///< the number with which the finger was reported
        Touch touch;
    };

    Input() = default;
    bool applyReport(const TouchReport& report);
    int lowestUnusedFingerNumber() const;

    Vector2 pointerPosition;
    std::vector<TrackedFinger> trackedFingers;
    std::vector<Touch> currentTouches;
    std::vector<Key> pressedKeys;
    std::vector<TypingEvent> currentTypingEvents;
    std::vector<KeyPress> pressesForFixedSteps;

    std::vector<TouchReport> pendingTouchReports;
    std::vector<Key> keysForNextFrame;
    std::vector<TypingEvent> typingEventsForNextFrame;
};

}  // namespace engine
