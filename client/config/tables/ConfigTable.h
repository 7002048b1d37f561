#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

namespace client {

class ByteArray;

/// The rows of a table, field after field. They come from the table's file or from its text form; who reads
/// them needn't know from which. A field that isn't there or makes no sense throws engine::FormatError.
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
    /// One whose line breaks are written as "\n" in the text form alone.
    virtual std::string lines() = 0;

    /// How many entries of so many fields follow in this row; the file tells it in 32 or 16 bits.
    virtual std::int32_t entries32(std::int32_t fieldsEach) = 0;
    virtual std::int32_t entries16(std::int32_t fieldsEach) = 0;
};

/// With real line breaks in the place of "\n".
std::string withLineBreaks(std::string text);

/// How people write a table: which fields make a row.
enum class TableText {
    line,        ///< each line that isn't empty
    secondLine,  ///< the second of two; the first is for the reader
    twoLines,
    listOfTables,  ///< three lines; "roleName" is always in it and isn't written down
    commas,        ///< a line each, with commas between the fields
};

/// A table that the core reads itself; scripts have tables of their own. Main thread only.
class IConfigDataBase : public engine::Shared {
public:
    /// The whole table anew. Throws engine::FormatError for damaged bytes and then stays as it was.
    void decodeFromByteArray(ByteArray& bytes);
    /// The same from the text form. Returns the bytes of the table's file.
    std::string decodeFromStr(std::string_view text);

protected:
    /// Most files count their rows in 32 bits.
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
