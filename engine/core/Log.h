#pragma once

#include <fmt/core.h>

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

enum class LogKind { error = 0, assertion = 1, warning = 2, plain = 3, exception = 4 };

struct LogLine {
    LogKind kind;
    std::string text;
    /// The call stack of the error, or of the throw of the exception. Empty for plain lines and warnings.
    std::string stack;
};

/// The log of the whole process. Each line goes to standard error and to all listeners. Any thread may write.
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

/// Logs the exception that is being handled, as "ClassName: message". May only be called inside a catch
/// block. `where` names what failed, like "update of Floater on \"lamp\"".
void exception(std::string_view where = {});

/// From now on, the listener is called with each line of the log, on the main thread. If the listener itself
/// logs or throws something, that only goes to standard error, or the listener would be called for its own
/// errors. Returns the key for stopListening().
int listen(std::function<void(const LogLine&)> listener);
void stopListening(int key);

/// Passes the log lines of other threads to the listeners. Called in every frame.
void deliver();

}  // namespace log

/// Calls the function. If it throws, the exception is logged together with `where`, and the result is false.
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
