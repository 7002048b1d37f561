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
    FileRowReader(ByteArray& bytes, std::int32_t count) : bytes(bytes), left(count) {}

    bool next() override { return left-- > 0; }

    std::int32_t int32() override { return bytes.readInt32(); }
    std::int32_t int16() override { return bytes.readInt16(); }
    std::int32_t byte() override { return bytes.readByte(); }
    float float32() override { return bytes.readFloat32(); }
    std::string text() override { return bytes.readString(); }
    std::string lines() override { return text(); }
    std::int32_t entryCountStoredAsInt32(std::int32_t) override { return bytes.readInt32(); }
    std::int32_t entryCountStoredAsInt16(std::int32_t) override { return bytes.readInt16(); }

private:
    ByteArray& bytes;
    std::int32_t left;
};

/// Reads the text form of a table. Also writes each field that it reads in the format of the table's file.
class TextRowReader final : public TableRowReader {
public:
    using Row = std::vector<std::string_view>;
    explicit TextRowReader(std::vector<Row> rows) : rows(std::move(rows)) {}

    bool next() override {
        field = 0;
        return ++place < rows.size();
    }

    std::int32_t int32() override {
        const auto number = engine::readNumber<std::int32_t>(take());
        packed.writeInt32(number);
        return number;
    }
    std::int32_t int16() override {
        const auto number = engine::readNumber<std::int16_t>(take());
        packed.writeInt16(number);
        return number;
    }
    std::int32_t byte() override {
        const auto number = engine::readNumber<std::int32_t>(take());
        if (number < 0 || number > 255) throw engine::FormatError("{} is no byte", number);
        packed.writeByte(static_cast<std::uint8_t>(number));
        return number;
    }
    float float32() override {
        const auto number = engine::readNumber<float>(take());
        packed.writeInt32(std::bit_cast<std::int32_t>(number));
        return number;
    }
    std::string text() override { return write(std::string(take())); }
    std::string lines() override { return write(withLineBreaks(std::string(take()))); }
    std::int32_t entryCountStoredAsInt32(std::int32_t fieldsPerEntry) override {
        packed.writeInt32(entries(fieldsPerEntry));
        return entries(fieldsPerEntry);
    }
    std::int32_t entryCountStoredAsInt16(std::int32_t fieldsPerEntry) override {
        packed.writeInt16(static_cast<std::int16_t>(entries(fieldsPerEntry)));
        return entries(fieldsPerEntry);
    }

    const std::string& bytes() const { return packed.getBytes(); }

private:
    std::string write(std::string text) {
        packed.writeString(text);
        return text;
    }
    std::string_view take() {
        if (field == rows[place].size())
            throw engine::FormatError("row {} has only {} fields", place + 1, field);
        return rows[place][field++];
    }
    std::int32_t entries(std::int32_t fieldsPerEntry) const {
        return static_cast<std::int32_t>(rows[place].size() - field) / fieldsPerEntry;
    }

    std::vector<Row> rows;
    std::size_t place = -1;  // the first call of next() changes it to 0
    std::size_t field = 0;
    WriteByteArray packed;
};

std::vector<TextRowReader::Row> groupLinesIntoRows(const std::vector<std::string_view>& lines,
                                                   std::size_t size) {
    std::vector<TextRowReader::Row> rows;
    for (auto line = lines.begin(); lines.end() - line >= static_cast<std::ptrdiff_t>(size); line += size)
        rows.emplace_back(line, line + size);
    return rows;
}

std::vector<TextRowReader::Row> split(std::string_view text, TableTextFormat form) {
    const auto lines = engine::text::split(text, "\n");
    if (form == TableTextFormat::twoLinesPerRow) return groupLinesIntoRows(lines, 2);
    std::vector<TextRowReader::Row> rows;
    if (form == TableTextFormat::threeLinesPerRow) {
        rows = groupLinesIntoRows(lines, 3);
        rows.push_back({"roleName", "1", "1"});
        return rows;
    }
    if (form == TableTextFormat::everySecondLine) {
        for (const auto& pair : groupLinesIntoRows(lines, 2)) rows.push_back({pair[1]});
    } else if (form == TableTextFormat::line) {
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
    constexpr std::string_view mark = "\\n";
    return text.find(mark) == text.npos ? std::move(text) : engine::text::replaceAll(text, mark, "\n");
}

void IConfigDataBase::decodeFromByteArray(ByteArray& bytes) {
    bytes.readString();  // skips the header, which isn't needed
    const std::int32_t count = rowCountType == RowCountType::int16 ? bytes.readInt16() : bytes.readInt32();
    FileRowReader rows(bytes, count);
    read(rows);
}

std::string IConfigDataBase::decodeFromStr(std::string_view text) {
    const std::string textWithoutCarriageReturns = engine::text::replaceAll(text, "\r", "");
    auto found = split(textWithoutCarriageReturns, textFormat);
    WriteByteArray file;
    file.writeString("");
    if (rowCountType == RowCountType::int16)
        file.writeInt16(static_cast<std::int16_t>(found.size()));
    else
        file.writeInt32(static_cast<std::int32_t>(found.size()));
    TextRowReader rows(std::move(found));
    read(rows);
    return file.getBytes() + rows.bytes();
}

}  // namespace client
