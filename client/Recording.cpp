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

using Act = std::function<void()>;

/// Parses the lines of a recording one after the other, and keeps the values that later lines need.
struct Reader {
    std::istringstream words;
    Vector2 hand;        ///< position of the latest press or drag
    std::string window;  ///< the window for which this line waits

    Act touch(TouchPhase phase) {
        return [phase, at = hand] { Input::getInstance().report(Input::mouse, phase, at); };
    }
    Act readPositionAndTouch(TouchPhase phase) {
        if (!(words >> hand.x >> hand.y)) throw FormatError("a position needs two numbers, in pixels");
        return touch(phase);
    }
    /// Makes the phone turn. The gyroscope is present as soon as the recording is read, because GameWorld
    /// checks only once, at its start, whether there is one.
    Act turn() {
        Vector2 rate;
        if (!(words >> rate.x >> rate.y))
            throw FormatError("\"turn\" needs two numbers, in degrees a second");
        Input::getInstance().gyroscope.isPresent = true;
        return [rate] { Input::getInstance().gyroscope.rotationRate = {glm::radians(rate), 0}; };
    }
    Act type() {
        std::string text;
        std::getline(words >> std::ws, text);
        if (text.ends_with('\r')) text.pop_back();
        if (text.empty()) throw FormatError("there is nothing to type");
        return [text] { Input::getInstance().reportTextInput(text); };
    }
    Act picture() {
        std::string path;
        if (!(words >> path)) throw FormatError("a picture needs a file");
        engine::Graphics::keepsLatestFrame = true;
        return [path] {
            const engine::Image shown = engine::Graphics::picture();
            if (shown.isEmpty())
                engine::log::warn("play: there is no picture for {}", path);
            else
                engine::files::write(path, shown.encodePng());
        };
    }
    Act sound() {
        std::string path;
        if (!(words >> path)) throw FormatError("a sound needs a file");
        return [path] { engine::AudioOutput::getInstance().record(path); };
    }
    Act file(std::string (*text)()) {
        std::string path;
        if (!(words >> path)) throw FormatError("it needs a file to write");
        return [path, text] { engine::files::write(path, text()); };
    }
    /// If no account name is given, the player closes the login window without logging in.
    Act account() {
        std::string name;
        words >> name;
        return [name] { PhoneStandIn::getInstance().chooseAccount(name); };
    }
    Act phone(void (PhoneStandIn::*change)(int)) {
        int number = 0;
        if (!(words >> number)) throw FormatError("it needs a whole number");
        return [number, change] { (PhoneStandIn::getInstance().*change)(number); };
    }
    Act key() {
        std::string name;
        words >> name;
        const auto key = engine::keyNamed(name);
        if (!key) throw FormatError("no key is called \"{}\"", name);
        return [key = *key] { Input::getInstance().report(key); };
    }
    Act until() {
        if (!(words >> window)) throw FormatError("\"until\" needs the name of a window");
        return [] {};
    }
    Act call() {
        std::string function;
        std::string text;
        if (!(words >> function)) throw FormatError("a call needs the name of a script function");
        std::getline(words >> std::ws, text);
        if (text.ends_with('\r')) text.pop_back();
        return [function, text] {
            engine::guarded("play", [&] { LuaManager::getInstance().getFuntion(function).call(text); });
        };
    }
    Act print() {
        std::vector<std::pair<std::string, std::string>> rows;
        for (std::string kind, id; words >> kind; rows.emplace_back(kind, id))
            if (!(words >> id)) throw FormatError("an id is missing after \"{}\"", kind);
        if (rows.empty()) throw FormatError("\"print\" needs a kind of row and an id, like skill 100101");
        return [rows] {
            for (const auto& [kind, id] : rows)
                engine::guarded("play", [&] { engine::log::plain("{}", describeRow(kind, id)); });
        };
    }
};

/// Presses a button of the message box, wherever that is on the screen.
template <PromptWindow::Button button>
Act answer(Reader&) {
    return [] {
        if (!PromptWindow::press(button)) engine::log::warn("play: no message box has this button");
    };
}

/// True if the player sees this window and nothing is loading any more.
bool isWindowReady(const std::string& window) {
    const std::vector<std::string> shown = WindowMananger::getInstance().shownWindowNames();
    const auto shows = [&](std::string_view name) { return std::ranges::find(shown, name) != shown.end(); };
    return shows(window) && !shows(WindowDefine::LoadingScreenWindow) &&
           !shows(WindowDefine::ActivityIndicatorWindow);
}

struct Action {
    std::string_view name;
    Act (*read)(Reader& reader);
};
constexpr Action actions[] = {
    {"press", [](Reader& reader) { return reader.readPositionAndTouch(TouchPhase::began); }},
    {"drag", [](Reader& reader) { return reader.readPositionAndTouch(TouchPhase::moved); }},
    {"release", [](Reader& reader) { return reader.touch(TouchPhase::ended); }},
    {"until", [](Reader& reader) { return reader.until(); }},
    {"key", [](Reader& reader) { return reader.key(); }},
    {"type", [](Reader& reader) { return reader.type(); }},
    {"turn", [](Reader& reader) { return reader.turn(); }},
    {"call", [](Reader& reader) { return reader.call(); }},
    {"print", [](Reader& reader) { return reader.print(); }},
    {"picture", [](Reader& reader) { return reader.picture(); }},
    {"sound", [](Reader& reader) { return reader.sound(); }},
    {"login", [](Reader& reader) { return reader.account(); }},
    {"logout", [](Reader&) -> Act { return [] { PhoneStandIn::getInstance().logOut(); }; }},
    {"notch", [](Reader& reader) { return reader.phone(&PhoneStandIn::notch); }},
    {"battery", [](Reader& reader) { return reader.phone(&PhoneStandIn::battery); }},
    {"calls", [](Reader& reader) { return reader.file(&PhoneStandIn::calls); }},
    {"confirm", &answer<PromptWindow::Button::confirm>},
    {"cancel", &answer<PromptWindow::Button::cancel>},
    {"quit", [](Reader&) -> Act { return [] { engine::Application::getInstance().quit(); }; }},
};

}  // namespace

Recording::Recording(std::string_view text) {
    Reader reader;
    std::istringstream lines{std::string(text)};
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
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
            const Act act = action->read(reader);
            steps.push_back({time, line, act, reader.window});
            if (reader.words >> name) throw FormatError("\"{}\" is one word too many", name);
        } catch (const FormatError& error) {
            throw FormatError("line {} of the recording, \"{}\": {}", number, line, error.what());
        }
    }
    if (steps.empty()) return;
    logListenerId = engine::log::listen(
        [this](const engine::LogLine& line) { failed |= line.kind == engine::LogKind::exception; });
}

Recording::~Recording() {
    engine::log::stopListening(logListenerId);
}

void Recording::play() {
    constexpr double maxFrameSeconds = 0.25;
    const double now = engine::Clock::getInstance().realSeconds();
    const double frame = realTimeOfPreviousFrame >= 0 ? now - realTimeOfPreviousFrame : 0;
    passed += std::min(frame, maxFrameSeconds);
    realTimeOfPreviousFrame = now;
    if (next == steps.size() || steps[next].time > passed) return;
    // Only steps with the same time are carried out in the same frame.
    for (const double time = steps[next].time;
         next < steps.size() && steps[next].time == time && !waits(steps[next], frame); ++next) {
        engine::log::plain("play: {}", steps[next].line);
        steps[next].act();
    }
}

bool Recording::waits(const Step& step, double frame) {
    constexpr double maxWaitSeconds = 120;
    // A window that has opened may need some frames before it begins to load its files.
    constexpr int maxFramesUntilLoadingBegins = 10;
    if (step.window.empty()) return false;
    framesSinceWindowIsReady = isWindowReady(step.window) ? framesSinceWindowIsReady + 1 : 0;
    if (framesSinceWindowIsReady > maxFramesUntilLoadingBegins) {
        framesSinceWindowIsReady = 0;
        waited = 0;
        return false;
    }
    passed = step.time;
    waited += frame;
    if (waited > maxWaitSeconds) {
        engine::log::error("play: {}: it doesn't come", step.line);
        failed = true;
        next = steps.size();
        engine::Application::getInstance().quit();
    }
    return true;
}

}  // namespace client
