#pragma once

#include <fmt/core.h>

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

/// The numbers are what listeners and the crash report see.
enum class LogKind { error = 0, assertion = 1, warning = 2, plain = 3, exception = 4 };

struct LogLine {
    LogKind kind;
    std::string text;
    /// Where an error was written, or an exception thrown; empty for plain lines and warnings.
    std::string stack;
};

/// The log of the whole process: standard error, and every listener. Any thread may write.
namespace log {

void write(LogKind kind, std::string text);

template <class... Args>
void plain(fmt::format_string<Args...> format, Args&&... args) {
    write(LogKind::plain, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void warn(fmt::format_string<Args...> format, Args&&... args) {
    write(LogKind::warning, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void error(fmt::format_string<Args...> format, Args&&... args) {
    write(LogKind::error, fmt::format(format, std::forward<Args>(args)...));
}

/// The exception being handled, as "ClassName: message". Only inside a catch block.
/// `where` names who failed: "update of Floater on \"lamp\"".
void exception(std::string_view where = {});

/// Every line from now on, on the main thread. What a listener itself logs or throws reaches standard error
/// only, so that a failing listener can't feed itself.
int listen(std::function<void(const LogLine&)> listener);
void stopListening(int key);

/// Hands lines written by other threads to the listeners. The frame calls it.
void deliver();

}  // namespace log

/// Runs one call into somebody else's code. A failure is logged with the name and ends that call alone.
template <class Function>
bool guarded(std::string_view where, Function&& function) {
    try {
        function();
        return true;
    } catch (...) {
        log::exception(where);
        return false;
    }
}

}  // namespace engine
