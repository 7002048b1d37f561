#pragma once

#include "client/config/ConfigManager.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// The table "ios_replace": other names for files, in as many editions as it has rows.
class IosReplaceConfigData : public IConfigDataBase {
public:
    IosReplaceConfigData() : IConfigDataBase(TableText::commas) {}

    /// The name itself when the edition or a replacement is missing.
    std::string getReplaceName(std::int32_t index, const std::string& configName) const;

    std::unordered_map<std::int32_t, std::unordered_map<std::string, std::string>> dic;

private:
    void read(TableRows& rows) override;
};

}  // namespace client
