#include "client/media/WAV.h"

#include "engine/core/ByteReader.h"

namespace client {

WAV::WAV(std::string_view bytes) {
    engine::ByteReader reader(bytes);
    reader.readBytes(22);
    const int channels = reader.read<std::uint8_t>() == 2 ? 2 : 1;
    reader.readBytes(1);
    Frequency = reader.read<std::int32_t>();
    if (Frequency <= 0) throw engine::FormatError("a sound can't have {} samples a second", Frequency);

    reader = engine::ByteReader(bytes);
    reader.readBytes(12);
    while (reader.readBytes(4) != "data") {
        const auto size = reader.read<std::int32_t>();
        if (size < 0) throw engine::FormatError("a chunk can't have {} bytes", size);
        reader.readBytes(static_cast<std::size_t>(size));
    }
    reader.readBytes(4);

    while (reader.remaining() > 0) {
        LeftChannel.push_back(reader.read<std::int16_t>() / 32768.0f);
        if (channels == 2) reader.read<std::int16_t>();
    }
}

}  // namespace client
