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

/// "escape", "a", "f1": for recordings.
std::optional<Key> keyNamed(std::string_view name);

/// What the device feels of its turning. A desktop has none, unless somebody sets it.
struct Gyroscope {
    bool isPresent = false;
    bool isOn = false;
    Vector3 turnRate;  ///< about each axis, in radians per second, without drift; zeros while it is off
};

/// What the player's hands do, as a state that stands still for a whole frame. Positions are pixels from the
/// lower left. Main thread only.
class Input : public Permanent {
public:
    static Input& getInstance();

    /// The mouse, or the first finger. It stays where it was last.
    Vector2 pointer() const { return pointerPosition; }
    /// The left mouse button or the first finger is down.
    bool isPointerDown() const;

    /// In the order in which they came down. On phones the left mouse button is a finger, too.
    const std::vector<Touch>& touches() const { return fingers; }
    /// Off: a finger that comes down while another one is there doesn't count.
    bool isMultiTouch = true;

    /// Went down in this frame; within a fixed step: since the one before, so that no press is missed or seen
    /// twice.
    bool wentDown(Key key) const;
    /// Every press of this frame, for those who want a pass for each.
    const std::vector<Key>& keyPresses() const { return presses; }

    /// What happens to the text that somebody writes, in its order: letters, which an input method may have
    /// put together, or else a key, which comes again and again while it is held.
    struct Typing {
        std::string letters;
        Key key{};
    };
    const std::vector<Typing>& typing() const { return typed; }
    /// What the input method is still putting together.
    std::string composition;
    /// Takes it over as it is, so that the input method begins anew.
    std::string endComposition();
    bool wantsNewComposition = false;  ///< until the window has told the input method
    /// Where on the screen text is written; none when nobody writes. On phones this brings the keyboard.
    std::optional<Rect> writingPlace;

    Gyroscope gyroscope;

    /// What the window, a recording or a test reports. It waits for the next frame; a tap that begins and
    /// ends between two frames fills two.
    static constexpr std::int64_t mouse = -1;
    void report(std::int64_t finger, TouchPhase phase, Vector2 position);
    enum class KeyChange { wentDown, repeated };
    void report(Key key, KeyChange change = KeyChange::wentDown);
    void reportLetters(std::string letters);

    /// The frame calls this first, with what was reported since the last one.
    void beginFrame();

private:
    struct Report {
        std::int64_t finger;
        TouchPhase phase;
        Vector2 position;
    };
    struct KeyPress {
        Key key;
        std::int64_t fixedStep;  ///< the one that sees it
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
