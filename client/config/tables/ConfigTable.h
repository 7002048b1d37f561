#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

namespace client {

class ByteArray;

/// Reads the rows of a table, field after field, either from the table's file or from its text form. A field
/// that is missing or makes no sense throws engine::FormatError.
class TableRows {
public:
    virtual ~TableRows() = default;

    /// Goes to the next row and tells whether there is one.
    virtual bool next() = 0;

    virtual std::int32_t int32() = 0;
    virtual std::int32_t int16() = 0;
    virtual std::int32_t byte() = 0;
    virtual float float32() = 0;
    virtual std::string text() = 0;
    /// A text with line breaks. Only the text form writes them as "\n".
    virtual std::string lines() = 0;

    /// How many entries of `fieldsEach` fields follow in this row. The file has the number in 32 or 16 bits.
    virtual std::int32_t entries32(std::int32_t fieldsEach) = 0;
    virtual std::int32_t entries16(std::int32_t fieldsEach) = 0;
};

/// The text with real line breaks in place of "\n".
std::string withLineBreaks(std::string text);

/// The text form of a table: which lines and fields make a row.
enum class TableText {
    line,        ///< each line that isn't empty
    secondLine,  ///< the second line of each two; the first is ignored
    twoLines,
    listOfTables,  ///< three lines; a row for "roleName" is always added
    commas,        ///< a line each, with commas between the fields
};

/// A table that the core reads itself; scripts have tables of their own. Main thread only.
class IConfigDataBase : public engine::Shared {
public:
    /// Replaces the whole table. Damaged bytes throw engine::FormatError and leave the table as it was.
    void decodeFromByteArray(ByteArray& bytes);
    /// The same from the text form. Returns the bytes of the table's file.
    std::string decodeFromStr(std::string_view text);

protected:
    /// How the file stores its number of rows. Most files have it in 32 bits.
    enum class RowCount { int32, int16 };
    explicit IConfigDataBase(TableText textForm, RowCount rowCount = RowCount::int32)
        : textForm(textForm), rowCount(rowCount) {}

    virtual void read(TableRows& rows) = 0;

private:
    const TableText textForm;
    const RowCount rowCount;
};

/// Which class reads which table.
struct ConfigRelevance {
    using Make = std::shared_ptr<IConfigDataBase> (*)();

    static const std::unordered_map<std::string, Make>& getConfig();
};

}  // namespace client
