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

/// Base of the classes that handle messages from a game server in C++ and not in scripts. Main thread only.
///
///     void PlayerProxy::init() { addMessageHandler(&PlayerProxy::rFuncOpenData); }
///
///     void PlayerProxy::rFuncOpenData(const Proto50112001& message) {
///         PlayerData::getInstance().funcOpenData.updateFuncOpenList(message.function_open);
///     }
class BaseProxy : public engine::Shared {
public:
    virtual std::string_view name() const { return ""; }
    /// Registers the message handlers.
    virtual void init() {}
    /// Removes all listeners that addMessageHandler() and listen() have registered.
    virtual void dispose();

protected:
    void listen(std::string_view event, MsgUtil::funcDelegate func);

    /// Registers a handler for one class of messages, which is the type of the handler's first parameter. A
    /// message with an error code is skipped, unless the handler has a second parameter for that code; 0
    /// means success.
    template <class Proxy, class Message, class... Error>
    void addMessageHandler(void (Proxy::*handler)(const Message& message, Error... code)) {
        listen(eventNameOf(Message::protoClass), [self = std::static_pointer_cast<Proxy>(shared_from_this()),
                                                  handler](const engine::Value& param) {
            const auto packet = ByteCode::of(param);
            const std::int32_t errorCode = packet->getErrorCode();
            constexpr bool takesErrorCode = sizeof...(Error) > 0;
            if (errorCode != 0 && !takesErrorCode) return;
            const auto message = ProtobufNet::unSerialize<Message>(packet->getBody());
            if (!message) return;
            if constexpr (takesErrorCode)
                ((*self).*handler)(*message, errorCode);
            else
                ((*self).*handler)(*message);
        });
    }

    /// The connection to the game server.
    static std::shared_ptr<Connection> con();

private:
    /// The name of the event that is raised when this message arrives: its number, like "50100001".
    static std::string_view eventNameOf(const ProtoClass& messageClass);

    std::vector<std::pair<std::string, MsgUtil::funcDelegate>> listeners;
};

/// This proxy has no handlers, because scripts handle all messages about the things in a scene.
class ThingProxy : public BaseProxy {
public:
    std::string_view name() const override { return "ThingProxy"; }
};

}  // namespace client
