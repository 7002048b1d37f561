#include "client/config/tables/ConfigTable.h"

#include "client/config/ByteArray.h"
#include "client/config/WriteByteArray.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"

#include <algorithm>
#include <bit>
#include <utility>
#include <vector>

namespace client {
namespace {

class FileRowReader final : public TableRowReader {
public:
    FileRowReader(ByteArray& bytes, std::int32_t count) : bytes(bytes), rowsLeft(count) {}

    bool next() override { return rowsLeft-- > 0; }

    std::int32_t readInt32() override { return bytes.readInt32(); }
    std::int32_t readInt16() override { return bytes.readInt16(); }
    std::int32_t readByte() override { return bytes.readByte(); }
    float readFloat32() override { return bytes.readFloat32(); }
    std::string readText() override { return bytes.readString(); }
    std::string readMultilineText() override { return readText(); }
    std::int32_t entryCountStoredAsInt32(std::int32_t) override { return bytes.readInt32(); }
    std::int32_t entryCountStoredAsInt16(std::int32_t) override { return bytes.readInt16(); }

private:
    ByteArray& bytes;
    std::int32_t rowsLeft;
};

/// Reads the text form of a table. Also writes each field that it reads in the format of the table's file.
class TextRowReader final : public TableRowReader {
public:
    using Row = std::vector<std::string_view>;
    explicit TextRowReader(std::vector<Row> rows) : rows(std::move(rows)) {}

    bool next() override {
        fieldIndex = 0;
        return ++rowIndex < rows.size();
    }

    std::int32_t readInt32() override {
        const auto number = engine::readNumber<std::int32_t>(takeField());
        encodedRows.writeInt32(number);
        return number;
    }
    std::int32_t readInt16() override {
        const auto number = engine::readNumber<std::int16_t>(takeField());
        encodedRows.writeInt16(number);
        return number;
    }
    std::int32_t readByte() override {
        const auto number = engine::readNumber<std::int32_t>(takeField());
        if (number < 0 || number > 255) throw engine::FormatError("{} is no byte", number);
        encodedRows.writeByte(static_cast<std::uint8_t>(number));
        return number;
    }
    float readFloat32() override {
        const auto number = engine::readNumber<float>(takeField());
        encodedRows.writeInt32(std::bit_cast<std::int32_t>(number));
        return number;
    }
    std::string readText() override { return writeText(std::string(takeField())); }
    std::string readMultilineText() override { return writeText(withLineBreaks(std::string(takeField()))); }
    std::int32_t entryCountStoredAsInt32(std::int32_t fieldsPerEntry) override {
        encodedRows.writeInt32(entryCount(fieldsPerEntry));
        return entryCount(fieldsPerEntry);
    }
    std::int32_t entryCountStoredAsInt16(std::int32_t fieldsPerEntry) override {
        encodedRows.writeInt16(static_cast<std::int16_t>(entryCount(fieldsPerEntry)));
        return entryCount(fieldsPerEntry);
    }

    const std::string& bytes() const { return encodedRows.getBytes(); }

private:
    std::string writeText(std::string text) {
        encodedRows.writeString(text);
        return text;
    }
    std::string_view takeField() {
        if (fieldIndex == rows[rowIndex].size())
            throw engine::FormatError("row {} has only {} fields", rowIndex + 1, fieldIndex);
        return rows[rowIndex][fieldIndex++];
    }
    std::int32_t entryCount(std::int32_t fieldsPerEntry) const {
        return static_cast<std::int32_t>(rows[rowIndex].size() - fieldIndex) / fieldsPerEntry;
    }

    std::vector<Row> rows;
    std::size_t rowIndex = -1;  // the first call of next() changes it to 0
    std::size_t fieldIndex = 0;
    WriteByteArray encodedRows;
};

std::vector<TextRowReader::Row> groupLinesIntoRows(const std::vector<std::string_view>& lines,
                                                   std::size_t linesPerRow) {
    std::vector<TextRowReader::Row> rows;
    for (auto line = lines.begin(); lines.end() - line >= static_cast<std::ptrdiff_t>(linesPerRow);
         line += linesPerRow)
        rows.emplace_back(line, line + linesPerRow);
    return rows;
}

std::vector<TextRowReader::Row> splitIntoRows(std::string_view text, TableTextFormat format) {
    const auto lines = engine::text::split(text, "\n");
    if (format == TableTextFormat::twoLinesPerRow) return groupLinesIntoRows(lines, 2);
    std::vector<TextRowReader::Row> rows;
    if (format == TableTextFormat::threeLinesPerRow) {
        rows = groupLinesIntoRows(lines, 3);
        rows.push_back({"roleName", "1", "1"});
        return rows;
    }
    if (format == TableTextFormat::everySecondLine) {
        for (const auto& pair : groupLinesIntoRows(lines, 2)) rows.push_back({pair[1]});
    } else if (format == TableTextFormat::oneLinePerRow) {
        for (const std::string_view line : lines)
            if (!line.empty()) rows.push_back({line});
    } else {
        for (const std::string_view line : lines)
            if (line.size() > 1) rows.push_back(engine::text::split(line, ","));
    }
    return rows;
}

}  // namespace

std::string withLineBreaks(std::string text) {
    constexpr std::string_view escapedLineBreak = "\\n";
    return text.find(escapedLineBreak) == text.npos ? std::move(text)
                                                    : engine::text::replaceAll(text, escapedLineBreak, "\n");
}

void IConfigDataBase::decodeFromByteArray(ByteArray& bytes) {
    bytes.readString();  // skips the header, which isn't needed
    const std::int32_t count = rowCountType == RowCountType::int16 ? bytes.readInt16() : bytes.readInt32();
    FileRowReader reader(bytes, count);
    read(reader);
}

std::string IConfigDataBase::decodeFromStr(std::string_view text) {
    const std::string textWithoutCarriageReturns = engine::text::replaceAll(text, "\r", "");
    auto textRows = splitIntoRows(textWithoutCarriageReturns, textFormat);
    WriteByteArray encodedHeader;
    encodedHeader.writeString("");
    if (rowCountType == RowCountType::int16)
        encodedHeader.writeInt16(static_cast<std::int16_t>(textRows.size()));
    else
        encodedHeader.writeInt32(static_cast<std::int32_t>(textRows.size()));
    TextRowReader reader(std::move(textRows));
    read(reader);
    return encodedHeader.getBytes() + reader.bytes();
}

}  // namespace client
