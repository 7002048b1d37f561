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

/// Acts on the few messages that the core itself understands. Main thread only.
///
///     void PlayerProxy::init() { on(&PlayerProxy::rFuncOpenData); }
///
///     void PlayerProxy::rFuncOpenData(const Proto50112001& message) {
///         PlayerData::getInstance().funcOpenData.updateFuncOpenList(message.function_open);
///     }
class BaseProxy : public engine::Shared {
public:
    virtual std::string_view name() const { return ""; }
    /// Begins to listen.
    virtual void init() {}
    /// No longer.
    virtual void dispose();

protected:
    void listen(std::string_view event, MsgUtil::funcDelegate func);

    /// The handler gets each message of the class that it names. One that also takes a std::int32_t, the
    /// server's error or 0, gets those with an error, too.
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

    /// The line to the game server.
    static std::shared_ptr<Connection> con();

private:
    /// The event named after the number of a message, "50100001".
    static std::string_view eventOf(const ProtoClass& message);

    std::vector<std::pair<std::string, MsgUtil::funcDelegate>> listeners;
};

/// Nothing in the scenes needs the core to answer.
class ThingProxy : public BaseProxy {
public:
    std::string_view name() const override { return "ThingProxy"; }
};

}  // namespace client
