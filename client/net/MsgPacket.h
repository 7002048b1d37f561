#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace client {

class ByteCode;

/// A packet from a game server, as scripts and the listeners of "MSG_TRACE" get it. All packets share one
/// object: a script must copy what it needs later.
class MsgPacket : public engine::Shared {
public:
    MsgPacket() = default;
    explicit MsgPacket(std::shared_ptr<const ByteCode> received) : received(std::move(received)) { refill(); }

    std::int32_t id = 0;  ///< number of the message
    engine::Bytes data;   ///< the encoded message
    /// 0 for success. The scripts' handlers get an error as a positive number once the error table is loaded.
    /// Scripts call this member "errno", which is a macro in C++.
    std::int32_t errorCode = 0;

    /// The whole received frame in hexadecimal, composed when somebody asks. None when it wasn't received.
    std::optional<std::string> msgStr() const;
    void msgStr(std::optional<std::string> text) { ownText = std::move(text); }

    /// Copies the packet that the shared ByteCode holds now.
    void refill();

private:
    std::shared_ptr<const ByteCode> received;
    std::optional<std::string> ownText;
};

}  // namespace client
