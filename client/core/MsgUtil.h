#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string_view>

namespace client {

/// The event bus: subsystems that don't call each other meet here. An event is a name of EventsDefine, or the
/// number of a message in decimal, with one argument of any kind. Main thread only.
///
///     MsgUtil::addEventListener(EventsDefine::UPDATE_END, {this, &GameEnter::onUpdateEnd});
///     MsgUtil::callFunc(EventsDefine::UPDATE_END);
///
/// Listeners are called in the order in which they subscribed; they may subscribe, unsubscribe and raise
/// events meanwhile. One that fails ends the event, and the failure goes to whoever raised it. Components,
/// like windows, needn't unsubscribe: once destroyed they hear nothing and are forgotten.
///
/// A Lua function with its table listens as a callback, too, equal when both are the same.
class MsgUtil : public engine::Permanent {
public:
    using funcDelegate = engine::Callback<void(const engine::Value&)>;

    /// Returns the listener's key. The same callback again keeps its place and key, also when it was removed
    /// and checkDispose() hasn't run since.
    static std::int32_t addEventListener(std::string_view name, const funcDelegate& func);

    static void removeEventListener(std::string_view name, const funcDelegate& func);
    static void removeEventListener(std::string_view name, std::int32_t key);
    /// With all its listeners. An event that is running goes on with them.
    static void removeEventListener(std::string_view name);
    static void removeAllEventListener();

    static void callFunc(std::string_view name, const engine::Value& argument = {});

    /// Forgets removed listeners, which until then only stay silent. The resource loader calls it when it is
    /// idle. From inside an event it waits for its end.
    static void checkDispose();
};

}  // namespace client
