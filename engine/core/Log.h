#pragma once

#include <fmt/core.h>

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

enum class LogKind { error = 0, assertion = 1, warning = 2, info = 3, exception = 4 };

struct LogLine {
    LogKind kind;
    std::string text;
    /// The call stack of the error, or of the throw of the exception. Empty for plain lines and warnings.
    std::string callStack;
};

/// The log of the whole process. Each line goes to standard error and to all listeners. Any thread may write.
namespace log {

void write(LogKind kind, std::string text);

template <class... Args>
void info(fmt::format_string<Args...> format, Args&&... args) {
    write(LogKind::info, fmt::format(format, std::forward<Args>(args)...));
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
/// block. `context` names what failed, like "update of Floater on \"lamp\"".
void exception(std::string_view context = {});

/// From now on, the listener is called with each line of the log, on the main thread. If the listener itself
/// logs or throws something, that only goes to standard error, or the listener would be called for its own
/// errors. Returns the key for stopListening().
int startListening(std::function<void(const LogLine&)> listener);
void stopListening(int key);

/// Passes the log lines of other threads to the listeners. Called in every frame.
void deliverPendingLines();

}  // namespace log

/// Calls the function. If it throws, the exception is logged together with `context`, and the result is
/// false.
template <class Function>
bool runGuarded(std::string_view context, Function&& function) {
    try {
        function();
        return true;
    } catch (...) {
        log::exception(context);
        return false;
    }
}

}  // namespace engine
