#pragma once

#include "client/config/tables/ConfigTable.h"

#include <string>
#include <vector>

namespace client {

/// The tables "role" and "roleName": words that players may not write, see FilterText.
class RoleConfigData : public IConfigDataBase {
public:
    RoleConfigData() : IConfigDataBase(TableTextFormat::oneLinePerRow) {}

    std::vector<std::string> list;

private:
    void read(TableRowReader& reader) override;
};

}  // namespace client
