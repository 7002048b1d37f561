#pragma once

#include "client/core/MsgUtil.h"
#include "client/net/ByteCode.h"
#include "client/proto/ProtobufNet.h"
#include "engine/core/Shared.h"

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace client {

class Connection;

/// Acts on the few messages that the core itself understands: it listens to the events named after their
/// numbers. Main thread only.
class BaseProxy : public engine::Shared {
public:
    virtual std::string_view name() const { return ""; }
    /// Begins to listen.
    virtual void init() {}
    /// No longer.
    virtual void dispose();

protected:
    void listen(std::string_view event, MsgUtil::funcDelegate func);

    /// The line to the game server.
    static std::shared_ptr<Connection> con();

    /// What a packet says; none when the server reports an error.
    template <class Message>
    static std::unique_ptr<Message> messageOf(const engine::Value& param) {
        const auto packet = ByteCode::of(param);
        return packet->getErrorCode() == 0 ? ProtobufNet::unSerialize<Message>(packet->getBody()) : nullptr;
    }

private:
    std::vector<std::pair<std::string, MsgUtil::funcDelegate>> listeners;
};

/// Nothing in the scenes needs the core to answer.
class ThingProxy : public BaseProxy {
public:
    std::string_view name() const override { return "ThingProxy"; }
};

}  // namespace client
