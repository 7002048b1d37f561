#pragma once

#include "client/config/ConfigManager.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// The table "error": what the player reads when a game server refuses something, by the positive number of
/// the error.
class ErrorCodeConfigData : public IConfigDataBase {
public:
    ErrorCodeConfigData() : IConfigDataBase(TableText::twoLines) {}

    std::unordered_map<std::int32_t, std::string> configs;

private:
    void read(TableRows& rows) override;
};

}  // namespace client
