#pragma once

#include "client/config/tables/ConfigTable.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

struct FirstConfigStruct {
    std::string fileName;   ///< the table's name
    std::int32_t type = 0;  ///< 1: for the client's C++ code, 2: for the scripts
    std::int32_t sort = 0;
};

/// The table "first": a list of the tables that are loaded at the start.
class FirstConfigData : public IConfigDataBase {
public:
    FirstConfigData() : IConfigDataBase(TableTextFormat::threeLinesPerRow) {}

    /// The tables for the client's C++ code.
    std::vector<FirstConfigStruct> getOneTypeList() const { return rowsWhere(&FirstConfigStruct::type, 1); }
    std::vector<FirstConfigStruct> getFirstFileList() const { return rowsWhere(&FirstConfigStruct::sort, 1); }
    std::vector<FirstConfigStruct> getSecondFileList() const {
        return rowsWhere(&FirstConfigStruct::sort, 2);
    }
    /// The row for the table `name`. If there is none, the result is a row with sort -1 and no name.
    const FirstConfigStruct& getFileData(const std::string& name) const;

    std::vector<FirstConfigStruct> fileList;

private:
    void read(TableRowReader& reader) override;
    std::vector<FirstConfigStruct> rowsWhere(std::int32_t FirstConfigStruct::*field,
                                             std::int32_t value) const;

    const FirstConfigStruct staticFcs{.fileName = {}, .sort = -1};
};

}  // namespace client
