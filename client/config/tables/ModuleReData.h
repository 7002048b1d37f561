#pragma once

#include "client/config/tables/ConfigTable.h"

#include <optional>
#include <string>
#include <vector>

namespace client {

struct ModuleReStruct {
    std::string moduleName;
    std::vector<std::string> wins;
};

/// The table "moduleRe": which windows belong to which module of the game.
class ModuleReData : public IConfigDataBase {
public:
    ModuleReData() : IConfigDataBase(TableTextFormat::commaSeparated) {}

    /// The name of the first module to which the window belongs.
    std::optional<std::string> getModuleByWin(const std::string& winName) const;

    std::vector<ModuleReStruct> configs;

private:
    void read(TableRowReader& reader) override;
};

}  // namespace client
