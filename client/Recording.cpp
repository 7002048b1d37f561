#include "client/Recording.h"

#include "client/PhoneStandIn.h"
#include "client/config/views/RowDescription.h"
#include "client/lua/LuaManager.h"
#include "client/ui/windows/PromptWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/audio/AudioOutput.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Graphics.h"

#include <glm/trigonometric.hpp>

#include <algorithm>
#include <sstream>

namespace client {
namespace {

using engine::FormatError;
using engine::Input;
using engine::TouchPhase;
using engine::Vector2;

using StepAction = std::function<void()>;

/// Parses the lines of a recording one after the other, and keeps the values that later lines need.
struct LineReader {
    std::istringstream words;
    Vector2 pointerPosition;  ///< position of the latest press or drag
    std::string window;       ///< the window for which this line waits

    StepAction touch(TouchPhase phase) {
        return [phase, position = pointerPosition] {
            Input::getInstance().reportTouch(Input::mouseFinger, phase, position);
        };
    }
    StepAction readPositionAndTouch(TouchPhase phase) {
        if (!(words >> pointerPosition.x >> pointerPosition.y))
            throw FormatError("a position needs two numbers, in pixels");
        return touch(phase);
    }
    /// Makes the phone turn. The gyroscope is present as soon as the recording is read, because GameWorld
    /// checks only once, at its start, whether there is one.
    StepAction turnPhone() {
        Vector2 rate;
        if (!(words >> rate.x >> rate.y))
            throw FormatError("\"turn\" needs two numbers, in degrees a second");
        Input::getInstance().gyroscope.isPresent = true;
        return [rate] { Input::getInstance().gyroscope.rotationRate = {glm::radians(rate), 0}; };
    }
    StepAction typeText() {
        std::string text;
        std::getline(words >> std::ws, text);
        if (text.ends_with('\r')) text.pop_back();
        if (text.empty()) throw FormatError("there is nothing to type");
        return [text] { Input::getInstance().reportTextInput(text); };
    }
    StepAction savePicture() {
        std::string path;
        if (!(words >> path)) throw FormatError("a picture needs a file");
        engine::Graphics::keepsLatestFrame = true;
        return [path] {
            const engine::Image screenshot = engine::Graphics::latestFrame();
            if (screenshot.isEmpty())
                engine::log::warn("play: there is no picture for {}", path);
            else
                engine::files::write(path, screenshot.encodePng());
        };
    }
    StepAction recordSound() {
        std::string path;
        if (!(words >> path)) throw FormatError("a sound needs a file");
        return [path] { engine::AudioOutput::getInstance().startRecording(path); };
    }
    StepAction writeFile(std::string (*makeText)()) {
        std::string path;
        if (!(words >> path)) throw FormatError("it needs a file to write");
        return [path, makeText] { engine::files::write(path, makeText()); };
    }
    /// If no account name is given, the player closes the login window without logging in.
    StepAction chooseAccount() {
        std::string name;
        words >> name;
        return [name] { PhoneStandIn::getInstance().chooseAccount(name); };
    }
    StepAction changePhone(void (PhoneStandIn::*setter)(int)) {
        int number = 0;
        if (!(words >> number)) throw FormatError("it needs a whole number");
        return [number, setter] { (PhoneStandIn::getInstance().*setter)(number); };
    }
    StepAction pressKey() {
        std::string name;
        words >> name;
        const auto key = engine::keyNamed(name);
        if (!key) throw FormatError("no key is called \"{}\"", name);
        return [key = *key] { Input::getInstance().reportKey(key); };
    }
    StepAction waitForWindow() {
        if (!(words >> window)) throw FormatError("\"until\" needs the name of a window");
        return [] {};
    }
    StepAction callScript() {
        std::string function;
        std::string text;
        if (!(words >> function)) throw FormatError("a call needs the name of a script function");
        std::getline(words >> std::ws, text);
        if (text.ends_with('\r')) text.pop_back();
        return [function, text] {
            engine::runGuarded("play", [&] { LuaManager::getInstance().getFuntion(function).call(text); });
        };
    }
    StepAction printRows() {
        std::vector<std::pair<std::string, std::string>> rows;
        for (std::string kind, id; words >> kind; rows.emplace_back(kind, id))
            if (!(words >> id)) throw FormatError("an id is missing after \"{}\"", kind);
        if (rows.empty()) throw FormatError("\"print\" needs a kind of row and an id, like skill 100101");
        return [rows] {
            for (const auto& [kind, id] : rows)
                engine::runGuarded("play", [&] { engine::log::info("{}", describeRow(kind, id)); });
        };
    }
};

/// Presses a button of the message box, wherever that is on the screen.
template <PromptWindow::Button button>
StepAction pressPromptButton(LineReader&) {
    return [] {
        if (!PromptWindow::pressButton(button)) engine::log::warn("play: no message box has this button");
    };
}

/// True if the player sees this window and nothing is loading any more.
bool isWindowReady(const std::string& window) {
    const std::vector<std::string> shownWindows = WindowMananger::getInstance().shownWindowNames();
    const auto isShown = [&](std::string_view name) {
        return std::ranges::find(shownWindows, name) != shownWindows.end();
    };
    return isShown(window) && !isShown(WindowDefine::LoadingScreenWindow) &&
           !isShown(WindowDefine::ActivityIndicatorWindow);
}

struct Action {
    std::string_view name;
    StepAction (*read)(LineReader& reader);
};
constexpr Action actions[] = {
    {"press", [](LineReader& reader) { return reader.readPositionAndTouch(TouchPhase::began); }},
    {"drag", [](LineReader& reader) { return reader.readPositionAndTouch(TouchPhase::moved); }},
    {"release", [](LineReader& reader) { return reader.touch(TouchPhase::ended); }},
    {"until", [](LineReader& reader) { return reader.waitForWindow(); }},
    {"key", [](LineReader& reader) { return reader.pressKey(); }},
    {"type", [](LineReader& reader) { return reader.typeText(); }},
    {"turn", [](LineReader& reader) { return reader.turnPhone(); }},
    {"call", [](LineReader& reader) { return reader.callScript(); }},
    {"print", [](LineReader& reader) { return reader.printRows(); }},
    {"picture", [](LineReader& reader) { return reader.savePicture(); }},
    {"sound", [](LineReader& reader) { return reader.recordSound(); }},
    {"login", [](LineReader& reader) { return reader.chooseAccount(); }},
    {"logout", [](LineReader&) -> StepAction { return [] { PhoneStandIn::getInstance().logOut(); }; }},
    {"notch", [](LineReader& reader) { return reader.changePhone(&PhoneStandIn::setNotchWidth); }},
    {"battery", [](LineReader& reader) { return reader.changePhone(&PhoneStandIn::setBatteryPercent); }},
    {"calls", [](LineReader& reader) { return reader.writeFile(&PhoneStandIn::callsAsText); }},
    {"confirm", &pressPromptButton<PromptWindow::Button::confirm>},
    {"cancel", &pressPromptButton<PromptWindow::Button::cancel>},
    {"quit", [](LineReader&) -> StepAction { return [] { engine::Application::getInstance().quit(); }; }},
};

}  // namespace

Recording::Recording(std::string_view text) {
    LineReader reader;
    std::istringstream lines{std::string(text)};
    std::string line;
    for (int lineNumber = 1; std::getline(lines, line); ++lineNumber) {
        if (line.find_first_not_of(" \t\r") == std::string::npos || line.starts_with('#')) continue;
        try {
            reader.words = std::istringstream(line);
            double time = 0;
            std::string name;
            if (!(reader.words >> time >> name))
                throw FormatError("a line needs a time in seconds and an action");
            if (!steps.empty() && time < steps.back().time)
                throw FormatError("its time is before that of the line above");
            const auto action = std::ranges::find(actions, name, &Action::name);
            if (action == std::end(actions)) throw FormatError("there is no action \"{}\"", name);
            reader.window.clear();
            const StepAction stepAction = action->read(reader);
            steps.push_back({time, line, stepAction, reader.window});
            if (reader.words >> name) throw FormatError("\"{}\" is one word too many", name);
        } catch (const FormatError& error) {
            throw FormatError("line {} of the recording, \"{}\": {}", lineNumber, line, error.what());
        }
    }
    if (steps.empty()) return;
    logListenerId = engine::log::startListening(
        [this](const engine::LogLine& logLine) { failed |= logLine.kind == engine::LogKind::exception; });
}

Recording::~Recording() {
    engine::log::stopListening(logListenerId);
}

void Recording::play() {
    constexpr double maxFrameSeconds = 0.25;
    const double now = engine::Clock::getInstance().realSeconds();
    const double frameSeconds = realTimeOfPreviousFrame >= 0 ? now - realTimeOfPreviousFrame : 0;
    playedSeconds += std::min(frameSeconds, maxFrameSeconds);
    realTimeOfPreviousFrame = now;
    if (nextStep == steps.size() || steps[nextStep].time > playedSeconds) return;
    // Only steps with the same time are carried out in the same frame.
    for (const double time = steps[nextStep].time;
         nextStep < steps.size() && steps[nextStep].time == time && !mustWait(steps[nextStep], frameSeconds);
         ++nextStep) {
        engine::log::info("play: {}", steps[nextStep].line);
        steps[nextStep].action();
    }
}

bool Recording::mustWait(const Step& step, double frameSeconds) {
    constexpr double maxWaitSeconds = 120;
    // A window that has opened may need some frames before it begins to load its files.
    constexpr int maxFramesUntilLoadingBegins = 10;
    if (step.window.empty()) return false;
    framesSinceWindowIsReady = isWindowReady(step.window) ? framesSinceWindowIsReady + 1 : 0;
    if (framesSinceWindowIsReady > maxFramesUntilLoadingBegins) {
        framesSinceWindowIsReady = 0;
        waitedSeconds = 0;
        return false;
    }
    playedSeconds = step.time;
    waitedSeconds += frameSeconds;
    if (waitedSeconds > maxWaitSeconds) {
        engine::log::error("play: {}: it doesn't come", step.line);
        failed = true;
        nextStep = steps.size();
        engine::Application::getInstance().quit();
    }
    return true;
}

}  // namespace client
