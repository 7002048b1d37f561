#include "client/core/OutLog.h"

#include "client/core/GlobalVar.h"
#include "client/core/LogManager.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/core/CallStack.h"
#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/ui/DeveloperWindow.h"

#include <fmt/format.h>

#include <utility>

namespace client {
namespace {

constexpr std::size_t maxLinesShown = 21;
constexpr std::size_t maxUnwrittenLines = 4000;  // kept in memory while the file can't be written
constexpr std::size_t maxLogFileBytes = 8 << 20;

struct ErrorLog {
    std::mutex mutex;  // needed because downloads log errors from their own threads
    bool isNotPrintAndRecord = true;
    bool isCanWriteFile = false;
    std::deque<std::string> mLines;
    std::deque<std::string> mWriteTxt;  // lines that aren't in the file yet

    std::string outpath;
    bool isWriteErrorReported = false;
};

// These records are never destroyed, because errors are logged until the very end of the process.
ErrorLog& errorLog() {
    static ErrorLog& instance = *new ErrorLog;
    return instance;
}

/// Removes the oldest lines, because errors in every frame would fill the disk in the end. The file may
/// exceed maxLogFileBytes by an eighth, so that it isn't rewritten for each new line.
void dropOldestLines(const std::string& path) {
    if (!engine::files::exists(path) || engine::files::fileSize(path) <= maxLogFileBytes / 8 * 9) return;
    std::string text = engine::files::readText(path);
    std::size_t start = text.size() - maxLogFileBytes;
    const std::size_t lineEnd = text.find('\n', start);
    if (lineEnd + 1 < text.size()) start = lineEnd + 1;
    engine::files::write(path, text.erase(0, start), engine::files::ByteOrderMark::utf8);
}

}  // namespace

void OutLog::Log(const engine::ValueList& objs) {
    std::string entry;
    for (const engine::Value& value : objs) entry += (&value == &objs.front() ? "" : ", ") + value.text();

    ErrorLog& log = errorLog();
    const std::lock_guard lock(log.mutex);
    if (log.isNotPrintAndRecord) return;
    if (log.mLines.size() == maxLinesShown) log.mLines.pop_front();
    log.mLines.push_back(entry);
    if (log.mWriteTxt.size() == maxUnwrittenLines) log.mWriteTxt.pop_front();
    log.mWriteTxt.push_back(std::move(entry));
}

void OutLog::forceUpdate() {
    ErrorLog& log = errorLog();
    std::unique_lock lock(log.mutex);
    while (log.isCanWriteFile && !log.mWriteTxt.empty()) {
        std::string line = std::move(log.mWriteTxt.front());
        log.mWriteTxt.pop_front();
        lock.unlock();
        try {
            dropOldestLines(log.outpath);
            engine::files::append(log.outpath, line + '\n', engine::files::ByteOrderMark::utf8);
            log.isWriteErrorReported = false;
        } catch (const engine::FileError& error) {
            lock.lock();
            log.mWriteTxt.push_front(std::move(line));  // to write it in the next frame
            lock.unlock();
            // This is only a warning, because HandleLog() would add an error to this log again.
            if (!std::exchange(log.isWriteErrorReported, true))
                engine::log::warn("error log: {}", error.what());
            return;
        }
        lock.lock();
    }
}

std::deque<std::string> OutLog::mLines() {
    const std::lock_guard lock(errorLog().mutex);
    return errorLog().mLines;
}

std::string OutLog::stackTrace() {
    std::string text;
    for (const engine::CallSite& site : engine::currentCallStack(1))
        text += fmt::format("\r\n FileName={} fullname={} function={} FileLineNumber={}", site.file,
                            site.type, site.function, site.line);
    return text;
}

void OutLog::onStarted() {
    const engine::Screen& screen = engine::Screen::getInstance();
    const auto width = static_cast<float>(screen.width() / 10);
    const auto height = static_cast<float>(screen.height() / 10);
    windowRect = {static_cast<float>(screen.width() / 40), height, width * 9.5f, height * 8};
    listenErrorAndWriteToFile(true);
}

void OutLog::onDeveloperWindow(std::optional<engine::Key> pressed) {
    if (!GlobalVar::mustShowLog) return;
    engine::DeveloperWindow gui(pressed);
    const auto width = static_cast<float>(engine::Screen::getInstance().width());
    const bool hasErrors = !mLines().empty();
    if (hasErrors) gui.colour = {1, 0, 0};
    if (hasErrors ? gui.button({width - 170, 5, 150, 30}, "错误窗口发现错误了")
                  : gui.button({width - 200, 5, 120, 30}, "错误窗口"))
        WindowSwitch = true;
    if (WindowSwitch) windowRect = gui.window(windowRect, "Log", [&] { drawWindow(gui); });
}

void OutLog::drawWindow(engine::DeveloperWindow& gui) {
    constexpr float buttonHeight = 30;
    constexpr float gap = 5;
    std::deque<std::string>& logLines = LogManager::getInstance().list;
    pos = gui.scrollView(pos, gui.freeSpace().y - 4 * (buttonHeight + gap), [&] {
        gui.label(state ? "Error" : "Log");
        if (state)
            for (const std::string& line : mLines()) gui.label(line);
        else
            for (auto line = logLines.rbegin(); line != logLines.rend(); ++line) gui.label(*line);
    });

    const engine::Vector2 size(static_cast<float>(engine::Screen::getInstance().width() / 10) * 9.2f,
                               buttonHeight);
    if (gui.button("Clean", size)) {
        const std::lock_guard lock(errorLog().mutex);
        errorLog().mLines.clear();
        logLines.clear();
    }
    gui.space(gap);
    if (gui.button("ShowLog", size)) state = !state;
    gui.space(gap);
    if (gui.button("Close", size)) WindowSwitch = false;
    gui.space(gap);
    if (gui.button("复制Log", size)) {
        std::string text;
        for (auto line = logLines.rbegin(); line != logLines.rend(); ++line) text += *line + '\n';
        CopyLog(text);
    }
}

void OutLog::CopyLog(const std::string& str) {
    engine::clipboardText(str);
}

void OutLog::listenErrorAndWriteToFile(bool writeToFile) {
    ErrorLog& log = errorLog();
    {
        const std::lock_guard lock(log.mutex);
        log.isNotPrintAndRecord = false;
        log.isCanWriteFile = writeToFile;
    }
    engine::log::startListening(&OutLog::HandleLog);
    log.outpath = engine::Application::getInstance().persistentDataPath() + "/outLog.txt";
    engine::files::remove(log.outpath);
}

void OutLog::HandleLog(const engine::LogLine& line) {
    if (line.kind != engine::LogKind::error && line.kind != engine::LogKind::exception) return;
    Log({line.text});
    Log({line.callStack});
}

}  // namespace client
