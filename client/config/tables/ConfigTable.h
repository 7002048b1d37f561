#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

namespace client {

class ByteArray;

/// Reads the rows of a configuration table, field after field, either from the table's file or from its text
/// form. A field that is missing or invalid throws engine::FormatError.
class TableRowReader {
public:
    virtual ~TableRowReader() = default;

    /// Moves to the next row. False if there is none.
    virtual bool next() = 0;

    virtual std::int32_t readInt32() = 0;
    virtual std::int32_t readInt16() = 0;
    virtual std::int32_t readByte() = 0;
    virtual float readFloat32() = 0;
    virtual std::string readText() = 0;
    /// Reads a text that may have several lines. In the text form of a table, its line breaks are written as
    /// "\n".
    virtual std::string readMultilineText() = 0;

    /// The number of entries that follow in this row, if each entry has `fieldsPerEntry` fields.
    virtual std::int32_t entryCountStoredAsInt32(std::int32_t fieldsPerEntry) = 0;
    virtual std::int32_t entryCountStoredAsInt16(std::int32_t fieldsPerEntry) = 0;
};

/// Replaces each pair of the characters "\" and "n" by a line break.
std::string withLineBreaks(std::string text);

/// How the text form of a table is divided into rows.
enum class TableTextFormat {
    oneLinePerRow,    ///< each line that isn't empty is a row
    everySecondLine,  ///< of every two lines, the first is ignored and the second is a row
    twoLinesPerRow,
    /// For the table "first", a list of tables. The client adds a row for "roleName", which the text lacks.
    threeLinesPerRow,
    commaSeparated,  ///< each line of two or more characters is a row, with commas between its fields
};

/// A table that the client's C++ code reads; the scripts have tables of their own. Main thread only.
class IConfigDataBase : public engine::Shared {
public:
    /// Replaces the whole table. Damaged bytes throw engine::FormatError and leave the table as it was.
    void decodeFromByteArray(ByteArray& bytes);
    /// Like decodeFromByteArray(), but for the text form of a table. Returns the table in the format of its
    /// file, so that tools/pack can write that file.
    std::string decodeFromStr(std::string_view text);

protected:
    /// How a table's file stores the number of its rows. Most files use 32 bits.
    enum class RowCountType { int32, int16 };
    explicit IConfigDataBase(TableTextFormat textFormat, RowCountType rowCountType = RowCountType::int32)
        : textFormat(textFormat), rowCountType(rowCountType) {}

    virtual void read(TableRowReader& reader) = 0;

private:
    const TableTextFormat textFormat;
    const RowCountType rowCountType;
};

/// Lists the classes that read the tables, by the names of the tables.
struct ConfigRelevance {
    using TableFactory = std::shared_ptr<IConfigDataBase> (*)();

    static const std::unordered_map<std::string, TableFactory>& getConfig();
};

}  // namespace client
