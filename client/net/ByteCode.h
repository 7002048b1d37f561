#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// A packet from a game server, as the core's listeners get it with the event named after its number. All
/// packets share one object, so its content is only valid until the listener returns.
class ByteCode : public engine::Shared {
public:
    /// The packet in a listener's argument. Throws ArgumentError if the event was raised without one.
    static std::shared_ptr<ByteCode> of(const engine::Value& argument);

    std::int32_t getTypeId() const { return typeId; }
    /// 0 for success, negative for an error.
    std::int32_t getErrorCode() const { return errorCode; }
    /// The encoded message; empty when the packet has none.
    const std::string& getBody() const { return body; }

    /// Reads a packet from its frame, as ByteArrayBuffer::split() returns it.
    void read(std::string_view frame);
    /// The frame of this packet, as read() takes it.
    std::string write() const;

private:
    std::int32_t typeId = 0;
    std::int32_t errorCode = 0;
    std::string body;
};

}  // namespace client
