#pragma once

#include "client/config/tables/ConfigTable.h"

#include <string>
#include <vector>

namespace client {

/// The tables "role" and "roleName": words that players may not write. Those in "role" are forbidden in all
/// texts, those in "roleName" in names.
class RoleConfigData : public IConfigDataBase {
public:
    RoleConfigData() : IConfigDataBase(TableTextFormat::line) {}

    std::vector<std::string> list;

private:
    void read(TableRowReader& rows) override;
};

}  // namespace client
