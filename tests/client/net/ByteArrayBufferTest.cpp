#include "client/net/ByteArrayBuffer.h"
#include "engine/core/ByteReader.h"
#include "engine/core/Error.h"

#include <gtest/gtest.h>

#include <limits>
#include <string>
#include <vector>

namespace client {
namespace {

std::string makePacket(std::int32_t length, const std::string& content) {
    std::string bytes;
    engine::appendNumber(bytes, length);
    return bytes + content;
}

TEST(ByteArrayBuffer, packetsAreCompleteWhereverTheStreamWasSplit) {
    const std::vector<std::string> packets{makePacket(8, "headhead"), makePacket(11, "headheadabc"),
                                           makePacket(300, std::string(300, 'x')), makePacket(8, "headhead")};
    std::string stream;
    for (const std::string& packet : packets) stream += packet;

    for (std::size_t splitPosition = 0; splitPosition <= stream.size(); ++splitPosition) {
        ByteArrayBuffer buffer;
        std::vector<std::string> receivedPackets;
        for (const std::string& part : {stream.substr(0, splitPosition), stream.substr(splitPosition)}) {
            buffer.pushByteArray(part);
            while (const auto packet = buffer.split()) receivedPackets.emplace_back(*packet);
        }
        ASSERT_EQ(receivedPackets, packets) << "the stream was split after " << splitPosition << " bytes";
    }
}

TEST(ByteArrayBuffer, aPacketWithAnInvalidLengthIsRefused) {
    for (const std::int32_t length : {0, 7, -1, std::numeric_limits<std::int32_t>::min()}) {
        ByteArrayBuffer buffer;
        buffer.pushByteArray(makePacket(8, "headhead") + makePacket(length, "headhead"));
        EXPECT_TRUE(buffer.split());
        EXPECT_THROW(buffer.split(), engine::FormatError) << length;
    }
}

TEST(ByteArrayBuffer, packetsLargerThan16MegabytesAreRefused) {
    constexpr std::int32_t maxPacketSize = 16 << 20;
    ByteArrayBuffer buffer;
    buffer.pushByteArray(makePacket(maxPacketSize, "headhead"));
    EXPECT_FALSE(buffer.split());
    ByteArrayBuffer otherBuffer;
    otherBuffer.pushByteArray(makePacket(maxPacketSize + 1, "headhead"));
    EXPECT_THROW(otherBuffer.split(), engine::FormatError);
}

}  // namespace
}  // namespace client
