#pragma once

#include "client/config/ConfigManager.h"

#include <cstdint>
#include <memory_resource>
#include <string>
#include <unordered_map>

namespace client {

/// The table "lang": texts that the player sees, by number.
class LangConfigData : public IConfigDataBase {
    std::pmr::monotonic_buffer_resource memory;  // for the many rows, which are freed together

public:
    LangConfigData() : IConfigDataBase(TableTextFormat::twoLinesPerRow) {}

    std::pmr::unordered_map<std::int32_t, std::string> lanDic{&memory};

private:
    void read(TableRowReader& reader) override;
};

}  // namespace client
