#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string_view>

namespace client {

/// The event bus, by which subsystems notify each other without direct calls. An event has a name, see
/// EventsDefine.h, and one argument. Main thread only.
///
///     MsgUtil::addEventListener(EventsDefine::UPDATE_END, {this, &GameEnter::onUpdateEnd});
///     MsgUtil::callFunc(EventsDefine::UPDATE_END);
///
/// Listeners are called in the order in which they subscribed; they may subscribe, unsubscribe and raise
/// events meanwhile. If a listener throws, the later ones aren't called, and callFunc() passes the exception
/// on. Components, like windows, needn't unsubscribe: they aren't called any more once they are destroyed.
///
/// Scripts subscribe a Lua function together with a table. To unsubscribe, they pass the key that
/// addEventListener() has returned.
class MsgUtil : public engine::Permanent {
public:
    using funcDelegate = engine::Callback<void(const engine::Value&)>;

    /// Returns the listener's key. A callback that is added again keeps its position and key, even if it was
    /// removed and checkDispose() hasn't run since.
    static std::int32_t addEventListener(std::string_view name, const funcDelegate& func);

    static void removeEventListener(std::string_view name, const funcDelegate& func);
    static void removeEventListener(std::string_view name, std::int32_t key);
    /// Removes all listeners of an event. If the event is calling them at this moment, it still calls them
    /// all.
    static void removeEventListener(std::string_view name);
    static void removeAllEventListener();

    static void callFunc(std::string_view name, const engine::Value& argument = {});

    /// Frees removed listeners, which until then are only skipped. LoadManager calls this when it is idle.
    /// If an event is running, they are freed at its end.
    static void checkDispose();
};

}  // namespace client
