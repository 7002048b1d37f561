#pragma once

#include "client/config/tables/ConfigTable.h"

#include <string>
#include <vector>

namespace client {

struct BusConfigStruct {
    float p = 0;
    std::string r;
};

/// This table is never loaded, because the list of tables in ConfigRelevance doesn't have it.
class BusConfigData : public IConfigDataBase {
public:
    BusConfigData() : IConfigDataBase(TableTextFormat::twoLinesPerRow) {}

    std::vector<BusConfigStruct> _list;

private:
    void read(TableRowReader& reader) override;
};

}  // namespace client
