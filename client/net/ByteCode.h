#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// A packet from a game server. C++ listeners get it as the argument of the event that is named after the
/// packet's message number. All packets share one object, so its content is only valid until the listener
/// returns.
class ByteCode : public engine::Shared {
public:
    /// Returns the packet from a listener's argument. Throws ArgumentError if the event was raised without a
    /// packet.
    static std::shared_ptr<ByteCode> of(const engine::Value& argument);

    std::int32_t getTypeId() const { return typeId; }
    /// 0 for success, negative for an error.
    std::int32_t getErrorCode() const { return errorCode; }
    /// The encoded message; empty when the packet has none.
    const std::string& getBody() const { return body; }

    /// Reads a packet from its bytes, as ByteArrayBuffer::split() returns them.
    void read(std::string_view packetBytes);
    /// Returns the bytes of this packet in the format that read() expects.
    std::string write() const;

private:
    std::int32_t typeId = 0;
    std::int32_t errorCode = 0;
    std::string body;
};

}  // namespace client
