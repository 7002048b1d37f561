#include "engine/core/Log.h"

#include "engine/core/CallStack.h"
#include "engine/core/Error.h"
#include "engine/core/MainThread.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <mutex>
#include <utility>
#include <vector>

namespace engine::log {
namespace {

struct Listener {
    int key;
    std::function<void(const LogLine&)> function;
};

std::atomic<bool> hasListeners = false;

struct State {
    std::mutex mutex;  // guards `waiting`; only the main thread uses the listeners
    std::vector<LogLine> waiting;
    std::vector<Listener> listeners;
    int nextListenerKey = 1;
    bool isDelivering = false;
};

// This object is never destroyed, since other code writes to the log until the very end of the process.
State& state() {
    static State& instance = *new State;
    return instance;
}

const char* label(LogKind kind) {
    switch (kind) {
        case LogKind::error: return "error: ";
        case LogKind::assertion: return "assertion: ";
        case LogKind::warning: return "warning: ";
        case LogKind::plain: return "";
        case LogKind::exception: return "exception: ";
    }
    return "";
}

void print(const LogLine& line) {
    const std::string text = label(line.kind) + line.text + '\n';
    std::fwrite(text.data(), 1, text.size(), stderr);
}

void tell(const LogLine& line) {
    State& log = state();
    if (log.isDelivering) return;
    log.isDelivering = true;
    // The loop uses an index and a copy of the function, since a listener may add or remove listeners.
    for (size_t i = 0; i < log.listeners.size(); ++i) {
        const auto function = log.listeners[i].function;
        try {
            if (function) function(line);
        } catch (...) {
            print({LogKind::exception, "a listener of the log failed: " + describeCurrentException(), {}});
        }
    }
    log.isDelivering = false;
    std::erase_if(log.listeners, [](const Listener& listener) { return !listener.function; });
}

void pass(LogLine line) {
    print(line);
    if (mainThread::isCurrent()) {
        tell(line);
        return;
    }
    State& log = state();
    const std::lock_guard lock(log.mutex);
    log.waiting.push_back(std::move(line));
}

}  // namespace

void write(LogKind kind, std::string text) {
    // Finding the call stack costs more than writing the line, so it is done only if there are listeners.
    const bool needsCallStack = kind != LogKind::plain && kind != LogKind::warning && hasListeners;
    pass({kind, std::move(text), needsCallStack ? callStackText(1) : ""});
}

void exception(std::string_view where) {
    std::string text = describeCurrentException();
    if (!where.empty()) text += " (" + std::string(where) + ")";
    pass({LogKind::exception, std::move(text), hasListeners ? exceptionCallStackText() : ""});
}

int listen(std::function<void(const LogLine&)> listener) {
    State& log = state();
    log.listeners.push_back({log.nextListenerKey, std::move(listener)});
    hasListeners = true;
    return log.nextListenerKey++;
}

void stopListening(int key) {
    State& log = state();
    for (Listener& listener : log.listeners)
        if (listener.key == key) listener.function = nullptr;
    if (!log.isDelivering)
        std::erase_if(log.listeners, [](const Listener& listener) { return !listener.function; });
}

void deliver() {
    State& log = state();
    std::vector<LogLine> lines;
    {
        const std::lock_guard lock(log.mutex);
        lines.swap(log.waiting);
    }
    for (const LogLine& line : lines) tell(line);
}

}  // namespace engine::log
