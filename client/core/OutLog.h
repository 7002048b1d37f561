#pragma once

#include "engine/core/Value.h"
#include "engine/math/Rect.h"
#include "engine/scene/Component.h"

#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace engine {
class DeveloperWindow;
struct LogLine;
}  // namespace engine

namespace client {

/// The error log: writes every error and exception of the engine's log to "outLog.txt" in the persistent
/// folder. Each run begins a new file, which keeps its newest 8 MB. The log records from the start of the
/// component to the end of the process. Lines are written once a frame while the component is enabled;
/// otherwise the newest 4000 lines wait in memory. Developers also see the errors on the screen.
class OutLog : public engine::Component {
public:
    /// Adds a line to the error log: the values as texts, with ", " between them. Any thread may call this.
    static void Log(const engine::ValueList& objs);
    /// Writes the waiting lines to the file. Main thread only.
    static void forceUpdate();

    /// The newest 21 lines of the error log.
    static std::deque<std::string> mLines();

    /// The call stack at this moment, the innermost call first.
    static std::string stackTrace();

    static void CopyLog(const std::string& str);

protected:
    void onStarted() override;
    void onUpdate() override { forceUpdate(); }
    void onDeveloperWindow(std::optional<engine::Key> pressed) override;

private:
    bool WindowSwitch = false;
    bool state = true;  ///< the window shows the errors, and not the lines of LogManager
    engine::Rect windowRect;
    engine::Vector2 pos;

    void drawWindow(engine::DeveloperWindow& gui);
    static void listenErrorAndWriteToFile(bool writeToFile);
    static void HandleLog(const engine::LogLine& line);
};

}  // namespace client
