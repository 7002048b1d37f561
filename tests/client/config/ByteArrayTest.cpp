#include "client/config/ByteArray.h"
#include "client/config/WriteByteArray.h"

#include <gtest/gtest.h>

namespace client {
namespace {

using namespace std::string_literals;

TEST(ByteArray, byteArrayReadsEveryKindOfValue) {
    const std::string bytes =
        "\xFF\x02\xFF\xFF\xFE\xFF\xFF\xFF\x00\x00\x80\x3F\x02\x00\xC3\xA9\x02\x00\x00\x00\x01\x02"s;
    ByteArray reader(bytes);
    EXPECT_EQ(reader.readInt8(), 255);
    EXPECT_TRUE(reader.readBool());
    EXPECT_EQ(reader.readInt16(), -1);
    EXPECT_EQ(reader.readInt32(), -2);
    EXPECT_EQ(reader.readFloat32(), 1);
    EXPECT_EQ(reader.readString(), "\u00e9");
    EXPECT_EQ(reader.readByteList(), "\x01\x02");
    EXPECT_EQ(reader.pos(), bytes.size());
}

TEST(ByteArray, byteArrayRejectsTruncatedDataAndWrongLengths) {
    const auto positionAfterError = [](std::string_view bytes, auto read) {
        ByteArray reader(bytes);
        EXPECT_THROW((reader.*read)(), engine::Error);
        return reader.pos();
    };
    EXPECT_EQ(positionAfterError("", &ByteArray::readInt8), 0);
    EXPECT_EQ(positionAfterError("abc", &ByteArray::readInt32), 0);
    // In these cases, the reader has only read the length before the error.
    EXPECT_EQ(positionAfterError("\x03\x00"s + "ab", &ByteArray::readString), 2);
    EXPECT_EQ(positionAfterError("\xFF\xFF"s + "ab", &ByteArray::readString), 2);
    EXPECT_EQ(positionAfterError("\xFF\xFF\xFF\xFF"s + "ab", &ByteArray::readByteList), 4);
}

TEST(WriteByteArray, writeByteArrayWritesTheFormatThatByteArrayReads) {
    WriteByteArray writer;
    writer.writeBoolean(true);
    writer.writeInt16(-1);
    writer.writeInt32(258);
    writer.writeIntLong(1);
    writer.writeString("\u00e9");
    writer.writeString("");
    writer.writeByteList("");
    EXPECT_EQ(
        writer.getBytes(),
        "\x01\xFF\xFF\x02\x01\x00\x00\x01\x00\x00\x00\x00\x00\x00\x00\x02\x00\xC3\xA9\x00\x00\x00\x00\x00\x00"s);

    writer.clear();
    EXPECT_THROW(writer.writeString(std::string(32768, 'a')), engine::ArgumentError);
    EXPECT_EQ(writer.getBytes(), "");
    writer.writeString(std::string(32767, 'a'));
    EXPECT_EQ(ByteArray(writer.getBytes()).readString().size(), 32767u);
}

}  // namespace
}  // namespace client
