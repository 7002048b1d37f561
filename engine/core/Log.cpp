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
    std::mutex mutex;  // guards `pendingLines`; only the main thread uses the listeners
    std::vector<LogLine> pendingLines;
    std::vector<Listener> listeners;
    int nextListenerKey = 1;
    bool isDelivering = false;
};

// This object is never destroyed, since other code writes to the log until the very end of the process.
State& state() {
    static State& instance = *new State;
    return instance;
}

const char* linePrefix(LogKind kind) {
    switch (kind) {
        case LogKind::error: return "error: ";
        case LogKind::assertion: return "assertion: ";
        case LogKind::warning: return "warning: ";
        case LogKind::info: return "";
        case LogKind::exception: return "exception: ";
    }
    return "";
}

void print(const LogLine& line) {
    const std::string text = linePrefix(line.kind) + line.text + '\n';
    std::fwrite(text.data(), 1, text.size(), stderr);
}

void notifyListeners(const LogLine& line) {
    State& logState = state();
    if (logState.isDelivering) return;
    logState.isDelivering = true;
    // The loop uses an index and a copy of the function, since a listener may add or remove listeners.
    for (size_t i = 0; i < logState.listeners.size(); ++i) {
        const auto function = logState.listeners[i].function;
        try {
            if (function) function(line);
        } catch (...) {
            print({LogKind::exception, "a listener of the log failed: " + describeCurrentException(), {}});
        }
    }
    logState.isDelivering = false;
    std::erase_if(logState.listeners, [](const Listener& listener) { return !listener.function; });
}

void publish(LogLine line) {
    print(line);
    if (mainThread::isCurrent()) {
        notifyListeners(line);
        return;
    }
    State& logState = state();
    const std::lock_guard lock(logState.mutex);
    logState.pendingLines.push_back(std::move(line));
}

}  // namespace

void write(LogKind kind, std::string text) {
    // Finding the call stack costs more than writing the line, so it is done only if there are listeners.
    const bool needsCallStack = kind != LogKind::info && kind != LogKind::warning && hasListeners;
    publish({kind, std::move(text), needsCallStack ? callStackText(1) : ""});
}

void exception(std::string_view context) {
    std::string text = describeCurrentException();
    if (!context.empty()) text += " (" + std::string(context) + ")";
    publish({LogKind::exception, std::move(text), hasListeners ? exceptionCallStackText() : ""});
}

int startListening(std::function<void(const LogLine&)> listener) {
    State& logState = state();
    logState.listeners.push_back({logState.nextListenerKey, std::move(listener)});
    hasListeners = true;
    return logState.nextListenerKey++;
}

void stopListening(int key) {
    State& logState = state();
    for (Listener& listener : logState.listeners)
        if (listener.key == key) listener.function = nullptr;
    if (!logState.isDelivering)
        std::erase_if(logState.listeners, [](const Listener& listener) { return !listener.function; });
}

void deliverPendingLines() {
    State& logState = state();
    std::vector<LogLine> lines;
    {
        const std::lock_guard lock(logState.mutex);
        lines.swap(logState.pendingLines);
    }
    for (const LogLine& line : lines) notifyListeners(line);
}

}  // namespace engine::log
