#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace client {

class ByteCode;

/// A packet of a game server as scripts get it, and whoever listens to "MSG_TRACE". All packets share one
/// record: a script copies what it keeps.
class MsgPacket : public engine::Shared {
public:
    MsgPacket() = default;
    explicit MsgPacket(std::shared_ptr<const ByteCode> received) : received(std::move(received)) { refill(); }

    std::int32_t id = 0;  ///< number of the message
    engine::Bytes data;   ///< the encoded message
    /// 0 for success. Handlers get an error as a positive number once the error table is loaded. Scripts call
    /// it "errno", which C++ can't.
    std::int32_t errorCode = 0;

    /// The whole received frame in hexadecimal, composed when somebody asks. None when it wasn't received.
    std::optional<std::string> msgStr() const;
    void msgStr(std::optional<std::string> text) { ownText = std::move(text); }

    /// Takes over the packet that its source holds by now.
    void refill();

private:
    std::shared_ptr<const ByteCode> received;
    std::optional<std::string> ownText;
};

}  // namespace client
