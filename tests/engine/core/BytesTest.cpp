#include "engine/core/ByteReader.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/FlatBuffer.h"
#include "engine/core/Gzip.h"
#include "engine/core/Zip.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace engine {
namespace {

std::string randomBytes(std::size_t size) {
    std::string bytes;
    for (std::uint32_t seed = 1; bytes.size() < size; seed = seed * 1664525 + 1013904223)
        bytes += static_cast<char>(seed >> 24);
    return bytes;
}

TEST(ByteReader, byteReaderReadsLittleEndianAndKeepsItsPositionOnErrors) {
    std::string bytes;
    appendNumber<std::int16_t>(bytes, -2);
    appendNumber(bytes, 0.5f);
    appendNumber<std::int64_t>(bytes, 1);
    EXPECT_EQ(toHex(bytes), "feff0000003f0100000000000000");
    bytes += "text";

    ByteReader reader(bytes);
    EXPECT_EQ(reader.read<std::int16_t>(), -2);
    EXPECT_EQ(reader.read<float>(), 0.5f);
    EXPECT_EQ(reader.read<std::int64_t>(), 1);
    EXPECT_THROW(reader.read<double>(), FormatError);
    EXPECT_THROW(reader.readBytes(std::string::npos), FormatError);
    EXPECT_EQ(reader.position(), 14u);
    EXPECT_EQ(reader.readBytes(4), "text");
    EXPECT_EQ(reader.remaining(), 0u);
    EXPECT_THROW(ByteReader({}).read<std::uint8_t>(), FormatError);
}

/// A table with one text, as flatc would generate it.
struct Note : private flatbuffers::Table {
    static constexpr flatbuffers::voffset_t textField = 4;
    const flatbuffers::String* text() const { return GetPointer<const flatbuffers::String*>(textField); }
    bool Verify(flatbuffers::Verifier& verifier) const {
        return VerifyTableStart(verifier) && VerifyOffset(verifier, textField) &&
               verifier.VerifyString(text()) && verifier.EndTable();
    }
};

TEST(FlatBuffer, anIncompleteFlatBufferIsRefused) {
    flatbuffers::FlatBufferBuilder builder;
    const auto text = builder.CreateString("some text");
    const auto start = builder.StartTable();
    builder.AddOffset(Note::textField, text);
    builder.Finish(flatbuffers::Offset<Note>(builder.EndTable(start)));
    const std::string bytes(reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize());

    EXPECT_EQ(readFlatBuffer<Note>(bytes).text()->str(), "some text");
    for (std::size_t size = 0; size + 4 < bytes.size(); ++size)
        EXPECT_THROW(readFlatBuffer<Note>(std::string(bytes, 0, size)), FormatError) << size;
    EXPECT_THROW(readFlatBuffer<Note>(std::string_view(bytes).substr(1)), FormatError);
}

TEST(Gzip, decompressedDataEqualsTheOriginal) {
    for (const std::string& bytes :
         {std::string(), std::string("a"), randomBytes(300'000), std::string(5'000'000, 'a')})
        EXPECT_EQ(gunzip(gzip(bytes)), bytes);
    EXPECT_EQ(gunzip(gzip("one ") + gzip("two")), "one two");
    EXPECT_EQ(gunzip(gzip("one") + std::string(7, 0)), "one")
        << "zeros after the compressed data must be ignored";
}

TEST(Gzip, oversizedTruncatedOrDamagedGzipDataIsRefused) {
    EXPECT_THROW(gunzip(gzip(std::string(1001, 'a')), 1000), FormatError);
    EXPECT_THROW(gunzip(gzip(std::string(600, 'a')) + gzip(std::string(600, 'a')), 1000), FormatError);
    EXPECT_EQ(gunzip(gzip(std::string(1000, 'a')), 1000).size(), 1000u);

    const std::string packed = gzip("some text, some more text");
    for (std::size_t size = 0; size < packed.size(); ++size)
        EXPECT_THROW(gunzip(packed.substr(0, size)), FormatError) << size;
    for (std::size_t damagedIndex = packed.size() - 12; damagedIndex < packed.size(); ++damagedIndex) {
        std::string damaged = packed;
        damaged[damagedIndex] ^= 0x10;
        EXPECT_THROW(gunzip(damaged), FormatError) << damagedIndex;
    }
}

TEST(Gzip, gunzipPartReadsOneMemberOfAGzipFile) {
    const std::string firstContent = randomBytes(100'000);
    const std::string gzipFile = gzip(firstContent) + gzip("second");
    const std::size_t secondStart = gzip(firstContent).size();
    EXPECT_EQ(gunzipPart(gzipFile, 0, firstContent.size()), firstContent);
    EXPECT_EQ(gunzipPart(gzipFile, secondStart, 6), "second");
    EXPECT_EQ(gunzipPart(gzipFile, secondStart, 3), "sec");
    EXPECT_EQ(gunzipPart(gzipFile, secondStart, 0), "");
    EXPECT_THROW(gunzipPart(gzipFile, secondStart, 7), FormatError);
    EXPECT_THROW(gunzipPart(gzipFile, 0, firstContent.size() + 1), FormatError)
        << "gunzipPart() must not continue with the next member";
    EXPECT_THROW(gunzipPart(gzipFile, secondStart, std::size_t{1} << 31), FormatError);
    EXPECT_THROW(gunzipPart(gzipFile, 5, 1), FormatError);
    EXPECT_THROW(gunzipPart(gzipFile, gzipFile.size(), 1), FormatError);
    EXPECT_THROW(gunzipPart(gzipFile, gzipFile.size() + 1, 0), FormatError);
}

TEST(Zip, zipArchivesAreReadFromMemoryAndFromDisk) {
    const std::string picture = randomBytes(100'000);
    const std::string bytes =
        makeZip({{"b.txt", "text"}, {"folder/", ""}, {"folder/字.png", picture}, {"a", ""}});
    ::setenv("TZ", "EST5", 1);
    ::tzset();
    EXPECT_EQ(bytes, makeZip({{"b.txt", "text"}, {"folder/", ""}, {"folder/字.png", picture}, {"a", ""}}))
        << "the time zone must not change the archive, or players would download it again";

    const auto path = std::filesystem::temp_directory_path() / ("zip-test-" + std::to_string(::getpid()));
    std::ofstream(path, std::ios::binary) << bytes;
    ZipArchive archives[] = {ZipArchive(bytes), ZipArchive::fromFile(path)};
    std::filesystem::remove(path);
    for (const ZipArchive& zip : archives) {
        ASSERT_EQ(zip.members().size(), 4u);
        EXPECT_EQ(zip.members()[0].name, "b.txt");
        EXPECT_TRUE(zip.members()[1].isFolder());
        EXPECT_EQ(zip.members()[2].size, picture.size());
        EXPECT_EQ(zip.read("folder/字.png"), picture);
        EXPECT_EQ(zip.read(0), "text");
        EXPECT_EQ(zip.read("a"), "");
        EXPECT_EQ(zip.read("c"), std::nullopt);
    }
    EXPECT_THROW(ZipArchive::fromFile(path), FormatError);
}

TEST(Zip, zipBombsAndPathsOutsideTheFolderAreRefused) {
    const std::string zipBomb = makeZip({{"a", std::string(600, 'a')}, {"b", std::string(600, 'a')}});
    EXPECT_THROW(ZipArchive(zipBomb, 1000), FormatError);
    EXPECT_EQ(ZipArchive(zipBomb, 1200).members().size(), 2u);
    const std::string zeros(40 << 20, 0);
    EXPECT_EQ(ZipArchive(makeZip({{"a", zeros}})).members().size(), 1u);
    EXPECT_THROW(ZipArchive(makeZip({{"a", zeros}, {"b", zeros}})), FormatError)
        << "a small archive that unpacks to 80 MiB must be refused";
    for (const char* name : {"../a", "a/../../b", "/a", "..\\a", "C:\\a", "a/.."})
        EXPECT_THROW(ZipArchive(makeZip({{name, "x"}})), FormatError) << name;
    EXPECT_EQ(ZipArchive(makeZip({{"a..b/...", "x"}})).members().size(), 1u);
    EXPECT_THROW(makeZip({{"a", "x"}, {"a", "y"}}), Error);
}

TEST(Zip, damagedZipArchivesNeverReturnWrongData) {
    const std::string text(300, 'a');
    const std::string bytes = makeZip({{"one", text}, {"two", "b"}});
    const auto canReadAllFiles = [&](std::string damaged) {
        try {
            const ZipArchive zip(std::move(damaged));
            for (std::size_t i = 0; i < zip.members().size(); ++i) {
                const std::string member = zip.read(i);
                EXPECT_TRUE(member == text || member == "b") << "a damaged archive returned wrong content";
            }
            return true;
        } catch (const FormatError&) {
            return false;
        }
    };
    EXPECT_TRUE(canReadAllFiles(bytes));
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        EXPECT_FALSE(canReadAllFiles(bytes.substr(0, i)))
            << "an archive was accepted although it ends after byte " << i;
        for (const int flippedBits : {1, 0x80, 0xFF}) {
            std::string damaged = bytes;
            damaged[i] = static_cast<char>(damaged[i] ^ flippedBits);
            canReadAllFiles(std::move(damaged));
        }
    }
}

}  // namespace
}  // namespace engine
