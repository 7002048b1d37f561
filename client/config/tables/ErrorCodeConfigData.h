#pragma once

#include "client/config/ConfigManager.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// The table "error": messages for the player when a game server refuses something. Servers send negative
/// error numbers; in the table, the same numbers are positive.
class ErrorCodeConfigData : public IConfigDataBase {
public:
    ErrorCodeConfigData() : IConfigDataBase(TableTextFormat::twoLinesPerRow) {}

    std::unordered_map<std::int32_t, std::string> configs;

private:
    void read(TableRowReader& reader) override;
};

}  // namespace client
