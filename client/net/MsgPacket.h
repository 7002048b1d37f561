#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace client {

class ByteCode;

/// A packet from a game server, in the form for scripts and for listeners of the event "MSG_TRACE". All
/// packets share one object, so a script must copy what it needs later.
class MsgPacket : public engine::Shared {
public:
    MsgPacket() = default;
    explicit MsgPacket(std::shared_ptr<const ByteCode> receivedPacket)
        : receivedPacket(std::move(receivedPacket)) {
        copyReceivedPacket();
    }

    std::int32_t id = 0;  ///< number of the message
    engine::Bytes data;   ///< the encoded message
    /// 0 for success, otherwise the number of an error. The server sends it as a negative number, and scripts
    /// usually get it as a positive one, see showError() in ConnectionHandler.cpp. Scripts call this member
    /// "errno", which is a macro in C++.
    std::int32_t errorCode = 0;

    /// The whole received packet in hexadecimal digits, computed at each call. std::nullopt if this packet
    /// was created by a script and not received.
    std::optional<std::string> msgStr() const;
    void msgStr(std::optional<std::string> text) { assignedMsgStr = std::move(text); }

    /// Copies the values of the latest received packet.
    void copyReceivedPacket();

private:
    std::shared_ptr<const ByteCode> receivedPacket;
    std::optional<std::string> assignedMsgStr;
};

}  // namespace client
