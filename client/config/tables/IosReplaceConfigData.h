#pragma once

#include "client/config/ConfigManager.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// The table "ios_replace": each row lists the replacement files of one edition, see ConfigManager.
class IosReplaceConfigData : public IConfigDataBase {
public:
    IosReplaceConfigData() : IConfigDataBase(TableTextFormat::commaSeparated) {}

    /// The name of the file that the edition `editionId` loads for the table `configName`. Without an entry
    /// for that table, the result is `configName`.
    std::string getReplaceName(std::int32_t editionId, const std::string& configName) const;

    std::unordered_map<std::int32_t, std::unordered_map<std::string, std::string>> dic;

private:
    void read(TableRowReader& reader) override;
};

}  // namespace client
