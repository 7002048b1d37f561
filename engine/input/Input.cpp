#include "engine/input/Input.h"

#include "engine/app/Clock.h"
#include "engine/app/Platform.h"

#include <algorithm>
#include <utility>

namespace engine {
namespace {

struct KeyName {
    std::string_view name;
    Key key;
};
constexpr KeyName keyNames[] = {
    {"escape", Key::escape}, {"home", Key::home},     {"left", Key::left},
    {"right", Key::right},   {"up", Key::up},         {"backspace", Key::backspace},
    {"enter", Key::enter},   {"delete", Key::remove}, {"end", Key::end},
    {"down", Key::down},     {"f1", Key::f1},         {"f2", Key::f2},
    {"f3", Key::f3},         {"f4", Key::f4},         {"f5", Key::f5},
    {"f6", Key::f6},         {"f7", Key::f7},         {"f8", Key::f8},
    {"f9", Key::f9},         {"f10", Key::f10},       {"f11", Key::f11},
    {"f12", Key::f12},
};

bool hasEnded(const Touch& touch) {
    return touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled;
}

}  // namespace

std::optional<Key> keyNamed(std::string_view name) {
    const auto isLetterOrDigit = [](char character) {
        return (character >= 'a' && character <= 'z') || (character >= '0' && character <= '9');
    };
    if (name.size() == 1 && isLetterOrDigit(name[0])) return Key(name[0]);
    const auto found = std::ranges::find(keyNames, name, &KeyName::name);
    return found == std::end(keyNames) ? std::nullopt : std::optional(found->key);
}

Input& Input::getInstance() {
    static Input& instance = *new Input;
    return instance;
}

bool Input::wentDown(Key key) const {
    const Clock& clock = Clock::getInstance();
    if (!clock.isInFixedStep()) return std::ranges::find(pressedKeys, key) != pressedKeys.end();
    return std::ranges::any_of(pressesForFixedSteps, [&](const KeyPress& press) {
        return press.key == key && press.fixedStep == clock.fixedStepCount();
    });
}

void Input::reportTouch(std::int64_t finger, TouchPhase phase, Vector2 position) {
    pendingTouchReports.push_back({finger, phase, position});
}
void Input::reportKey(Key key, KeyChange change) {
    if (change == KeyChange::wentDown) keysForNextFrame.push_back(key);
    typingEventsForNextFrame.push_back({.characters = {}, .key = key});
}
void Input::reportTextInput(std::string characters) {
    typingEventsForNextFrame.push_back({.characters = std::move(characters)});
}

void Input::beginFrame() {
    const std::int64_t fixedStepsSoFar = Clock::getInstance().fixedStepCount();
    std::erase_if(pressesForFixedSteps,
                  [&](const KeyPress& press) { return press.fixedStep <= fixedStepsSoFar; });
    pressedKeys = std::exchange(keysForNextFrame, {});
    for (const Key key : pressedKeys) pressesForFixedSteps.push_back({key, fixedStepsSoFar + 1});
    currentTypingEvents = std::exchange(typingEventsForNextFrame, {});

    std::erase_if(trackedFingers, [](const TrackedFinger& finger) { return hasEnded(finger.touch); });
    for (TrackedFinger& finger : trackedFingers) finger.touch.phase = TouchPhase::stationary;

    // A report that applyReport() can't apply yet waits for the next frame, and so do all later ones of the
    // same finger.
    std::vector<TouchReport> postponedReports;
    for (const TouchReport& report : std::exchange(pendingTouchReports, {}))
        if (std::ranges::find(postponedReports, report.finger, &TouchReport::finger) !=
                postponedReports.end() ||
            !applyReport(report))
            postponedReports.push_back(report);
    pendingTouchReports = std::move(postponedReports);

    currentTouches.clear();
    for (const TrackedFinger& finger : trackedFingers)
        if (finger.reportedFinger != mouseFinger || isPhone()) currentTouches.push_back(finger.touch);
}

/// Applies a report. Returns false if it has to wait for the next frame, because the same finger came down or
/// was lifted in this one.
bool Input::applyReport(const TouchReport& report) {
    const auto finger = std::ranges::find(trackedFingers, report.finger, &TrackedFinger::reportedFinger);
    if (finger != trackedFingers.end()) {
        if (finger->touch.phase == TouchPhase::began || hasEnded(finger->touch)) return false;
        finger->touch.phase = report.phase;
        finger->touch.position = report.position;
    } else if (report.phase == TouchPhase::began) {
        if (!isMultiTouch && !trackedFingers.empty()) return true;
        trackedFingers.push_back(
            {report.finger, {lowestUnusedFingerNumber(), report.phase, report.position}});
    } else if (report.finger != mouseFinger) {
        return true;  // this finger was ignored when it came down
    }
    if (report.finger == mouseFinger || report.finger == trackedFingers.front().reportedFinger)
        pointerPosition = report.position;
    return true;
}

bool Input::isPointerDown() const {
    return !trackedFingers.empty() && !hasEnded(trackedFingers.front().touch);
}

std::string Input::endComposition() {
    needsNewComposition |= !composition.empty();
    return std::exchange(composition, {});
}

int Input::lowestUnusedFingerNumber() const {
    int number = 0;
    while (std::ranges::any_of(trackedFingers,
                               [&](const TrackedFinger& finger) { return finger.touch.finger == number; }))
        ++number;
    return number;
}

}  // namespace engine
