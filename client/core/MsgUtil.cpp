#include "client/core/MsgUtil.h"

#include "engine/core/Log.h"
#include "engine/script/Caller.h"

#include <algorithm>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace client {
namespace {

struct Listener {
    MsgUtil::funcDelegate func;
    std::int32_t key;
    bool isDispose = false;
};

/// The listeners of one event. They are found by callback or key without a search through the list.
struct Listeners {
    std::vector<Listener> list;  // sorted by key
    std::unordered_map<MsgUtil::funcDelegate, std::int32_t> keys;
    bool containsRemovedListeners = false;

    Listener* find(std::int32_t key) {
        const auto found = std::ranges::lower_bound(list, key, {}, &Listener::key);
        return found != list.end() && found->key == key ? &*found : nullptr;
    }
    Listener* find(const MsgUtil::funcDelegate& func) {
        const auto found = keys.find(func);
        return found == keys.end() ? nullptr : find(found->second);
    }
};

struct TextHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

struct EventBus {
    std::int32_t count = 0;
    // The pointers are shared, so that callFunc() can finish its loop if a listener removes all listeners.
    std::unordered_map<std::string, std::shared_ptr<Listeners>, TextHash, std::equal_to<>> msg_function;
    std::vector<std::string> checkDisposeList;
    int runningEventCount = 0;
    bool isListenerCleanupRequested = false;
};

// The event bus is never destroyed, because windows unsubscribe until the very end of the process.
EventBus& eventBus() {
    static EventBus& instance = *new EventBus;
    return instance;
}

std::shared_ptr<Listeners> listenersOf(std::string_view name) {
    const auto found = eventBus().msg_function.find(name);
    return found == eventBus().msg_function.end() ? nullptr : found->second;
}

void markRemoved(std::string_view name, Listeners& listeners, Listener& listener) {
    listener.isDispose = true;
    if (!std::exchange(listeners.containsRemovedListeners, true))
        eventBus().checkDisposeList.emplace_back(name);
}

template <class KeyOrCallback>
void markRemoved(std::string_view name, const KeyOrCallback& keyOrCallback) {
    const auto listeners = listenersOf(name);
    Listener* listener = listeners ? listeners->find(keyOrCallback) : nullptr;
    if (listener) markRemoved(name, *listeners, *listener);
}

struct RunningEventGuard {
    RunningEventGuard() { ++eventBus().runningEventCount; }
    ~RunningEventGuard() {
        if (--eventBus().runningEventCount == 0 &&
            std::exchange(eventBus().isListenerCleanupRequested, false))
            MsgUtil::checkDispose();
    }
    RunningEventGuard(const RunningEventGuard&) = delete;
};

}  // namespace

std::int32_t MsgUtil::addEventListener(std::string_view name, const funcDelegate& func) {
    if (!func) engine::log::warn("{}a listener of \"{}\" is nil", engine::script::callerLocation(), name);
    auto listeners = listenersOf(name);
    if (!listeners) {
        listeners = std::make_shared<Listeners>();
        eventBus().msg_function.emplace(name, listeners);
    }
    if (Listener* existingListener = listeners->find(func)) {
        existingListener->isDispose = false;
        return existingListener->key;
    }
    // Destroyed objects needn't unsubscribe: their listeners are removed here, but only before the list
    // grows, so that it costs little.
    if (listeners->list.size() == listeners->list.capacity())
        for (Listener& listener : listeners->list)
            if (listener.func.isTargetDestroyed()) markRemoved(name, *listeners, listener);
    const std::int32_t key = eventBus().count++;
    listeners->keys.emplace(func, key);
    listeners->list.push_back({func, key});
    return key;
}

void MsgUtil::removeEventListener(std::string_view name, const funcDelegate& func) {
    markRemoved(name, func);
}

void MsgUtil::removeEventListener(std::string_view name, std::int32_t key) {
    markRemoved(name, key);
}

void MsgUtil::removeEventListener(std::string_view name) {
    const auto found = eventBus().msg_function.find(name);
    if (found == eventBus().msg_function.end()) return;
    // The event is removed first, because destroying a listener may run code that uses MsgUtil.
    const auto removedListeners = std::move(found->second);
    eventBus().msg_function.erase(found);
}

void MsgUtil::removeAllEventListener() {
    const auto removedListeners = std::exchange(eventBus().msg_function, {});
}

void MsgUtil::callFunc(std::string_view name, const engine::Value& argument) {
    const auto listeners = listenersOf(name);
    if (!listeners) return;
    const RunningEventGuard guard;
    // The loop uses an index, because a listener may subscribe others, which can move the list in memory.
    for (std::size_t i = 0; i < listeners->list.size(); ++i)
        if (!listeners->list[i].isDispose) listeners->list[i].func(argument);
}

void MsgUtil::checkDispose() {
    if (eventBus().runningEventCount > 0) {
        eventBus().isListenerCleanupRequested = true;
        return;
    }
    std::vector<Listener> removedListeners;  // destroyed last, since that may run code that uses MsgUtil
    for (const std::string& name : std::exchange(eventBus().checkDisposeList, {})) {
        const auto listeners = listenersOf(name);
        if (!listeners) continue;
        listeners->containsRemovedListeners = false;
        const auto removedRange = std::ranges::stable_partition(
            listeners->list, [](const Listener& listener) { return !listener.isDispose; });
        for (Listener& listener : removedRange) {
            listeners->keys.erase(listener.func);
            removedListeners.push_back(std::move(listener));
        }
        listeners->list.erase(removedRange.begin(), removedRange.end());
        // addEventListener() removes the listeners of destroyed objects only when the list is full. So the
        // list must not have much unused capacity.
        if (listeners->list.capacity() > 2 * listeners->list.size()) listeners->list.shrink_to_fit();
        if (listeners->list.empty()) eventBus().msg_function.erase(name);
    }
}

}  // namespace client
