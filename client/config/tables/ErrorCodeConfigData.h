#pragma once

#include "client/config/ConfigManager.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// The table "error": messages for the player when a game server refuses something. Servers send error
/// numbers as negative ones; the table has them positive.
class ErrorCodeConfigData : public IConfigDataBase {
public:
    ErrorCodeConfigData() : IConfigDataBase(TableText::twoLines) {}

    std::unordered_map<std::int32_t, std::string> configs;

private:
    void read(TableRows& rows) override;
};

}  // namespace client
