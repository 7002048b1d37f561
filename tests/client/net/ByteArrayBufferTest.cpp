#include "client/net/ByteArrayBuffer.h"
#include "engine/core/ByteReader.h"
#include "engine/core/Error.h"

#include <gtest/gtest.h>

#include <limits>
#include <string>
#include <vector>

namespace client {
namespace {

std::string frame(std::int32_t length, const std::string& rest) {
    std::string bytes;
    engine::appendNumber(bytes, length);
    return bytes + rest;
}

TEST(ByteArrayBuffer, packetsAreCompleteWhereverTheStreamWasSplit) {
    const std::vector<std::string> packets{frame(8, "headhead"), frame(11, "headheadabc"),
                                           frame(300, std::string(300, 'x')), frame(8, "headhead")};
    std::string stream;
    for (const std::string& packet : packets) stream += packet;

    for (std::size_t cut = 0; cut <= stream.size(); ++cut) {
        ByteArrayBuffer buffer;
        std::vector<std::string> found;
        for (const std::string& part : {stream.substr(0, cut), stream.substr(cut)}) {
            buffer.pushByteArray(part);
            while (const auto packet = buffer.split()) found.emplace_back(*packet);
        }
        ASSERT_EQ(found, packets) << "cut after " << cut << " bytes";
    }
}

TEST(ByteArrayBuffer, aPacketWithAnInvalidLengthIsRefused) {
    for (const std::int32_t length : {0, 7, -1, std::numeric_limits<std::int32_t>::min()}) {
        ByteArrayBuffer buffer;
        buffer.pushByteArray(frame(8, "headhead") + frame(length, "headhead"));
        EXPECT_TRUE(buffer.split());
        EXPECT_THROW(buffer.split(), engine::FormatError) << length;
    }
}

TEST(ByteArrayBuffer, packetsLargerThan16MegabytesAreRefused) {
    constexpr std::int32_t longest = 16 << 20;
    ByteArrayBuffer buffer;
    buffer.pushByteArray(frame(longest, "headhead"));
    EXPECT_FALSE(buffer.split());
    ByteArrayBuffer other;
    other.pushByteArray(frame(longest + 1, "headhead"));
    EXPECT_THROW(other.split(), engine::FormatError);
}

}  // namespace
}  // namespace client
