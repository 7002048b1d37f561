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
    /// The calls that led to the error or to the throw of the exception; empty for plain lines and warnings.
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
/// `where` names what failed: "update of Floater on \"lamp\"".
void exception(std::string_view where = {});

/// The listener gets every line from now on, on the main thread. What it logs or throws itself goes to
/// standard error only, or its own failure would call it again.
int listen(std::function<void(const LogLine&)> listener);
void stopListening(int key);

/// Hands the lines of other threads to the listeners. Called in every frame.
void deliver();

}  // namespace log

/// Calls the function. What it throws is logged together with `where`, and the result is false.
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
