#pragma once

#include "client/config/ConfigManager.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// The table "ios_replace": each row is an edition of the game that loads some tables from other files.
class IosReplaceConfigData : public IConfigDataBase {
public:
    IosReplaceConfigData() : IConfigDataBase(TableText::commas) {}

    /// `configName` itself when there is no such edition, or when it has no other file for the table.
    std::string getReplaceName(std::int32_t index, const std::string& configName) const;

    std::unordered_map<std::int32_t, std::unordered_map<std::string, std::string>> dic;

private:
    void read(TableRows& rows) override;
};

}  // namespace client
