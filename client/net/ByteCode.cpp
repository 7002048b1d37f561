#include "client/net/ByteCode.h"

#include "engine/core/ByteReader.h"

namespace client {

std::shared_ptr<ByteCode> ByteCode::of(const engine::Value& argument) {
    auto packet = argument.asShared<ByteCode>();
    if (!packet) throw engine::ArgumentError("a message's event needs its packet");
    return packet;
}

void ByteCode::read(std::string_view packetBytes) {
    engine::ByteReader reader(packetBytes);
    reader.read<std::int32_t>();  // skips the length of the packet
    typeId = reader.read<std::int32_t>();
    errorCode = reader.read<std::int32_t>();
    body = reader.readBytes(reader.remaining());
}

std::string ByteCode::write() const {
    std::string packetBytes;
    engine::appendNumber(packetBytes, static_cast<std::int32_t>(body.size() + 8));
    engine::appendNumber(packetBytes, typeId);
    engine::appendNumber(packetBytes, errorCode);
    return packetBytes += body;
}

}  // namespace client
