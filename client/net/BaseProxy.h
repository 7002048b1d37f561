#pragma once

#include "client/core/MsgUtil.h"
#include "client/net/ByteCode.h"
#include "client/proto/ProtobufNet.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace client {

class Connection;

/// Base of the classes in which the core handles messages from a game server. Main thread only.
///
///     void PlayerProxy::init() { on(&PlayerProxy::rFuncOpenData); }
///
///     void PlayerProxy::rFuncOpenData(const Proto50112001& message) {
///         PlayerData::getInstance().funcOpenData.updateFuncOpenList(message.function_open);
///     }
class BaseProxy : public engine::Shared {
public:
    virtual std::string_view name() const { return ""; }
    /// Registers the message handlers.
    virtual void init() {}
    /// Removes everything that on() and listen() have registered.
    virtual void dispose();

protected:
    void listen(std::string_view event, MsgUtil::funcDelegate func);

    /// Calls the handler for each message of its first parameter's class. A message with an error is skipped,
    /// unless the handler also takes a std::int32_t: the server's error code, or 0.
    template <class Proxy, class Message, class... Error>
    void on(void (Proxy::*handler)(const Message& message, Error... code)) {
        listen(eventOf(Message::protoClass), [self = std::static_pointer_cast<Proxy>(shared_from_this()),
                                              handler](const engine::Value& param) {
            const auto packet = ByteCode::of(param);
            const std::int32_t error = packet->getErrorCode();
            constexpr bool takesErrors = sizeof...(Error) > 0;
            if (error != 0 && !takesErrors) return;
            const auto message = ProtobufNet::unSerialize<Message>(packet->getBody());
            if (!message) return;
            if constexpr (takesErrors)
                ((*self).*handler)(*message, error);
            else
                ((*self).*handler)(*message);
        });
    }

    /// The connection to the game server.
    static std::shared_ptr<Connection> con();

private:
    /// The event named after the number of a message, "50100001".
    static std::string_view eventOf(const ProtoClass& message);

    std::vector<std::pair<std::string, MsgUtil::funcDelegate>> listeners;
};

/// Has no handlers: no message about things in a scene needs the core.
class ThingProxy : public BaseProxy {
public:
    std::string_view name() const override { return "ThingProxy"; }
};

}  // namespace client
