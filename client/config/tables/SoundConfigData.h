#pragma once

#include "client/config/tables/ConfigTable.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

struct SoundStruct {
    std::string id;
    std::int32_t play_rate = 0;
    std::int32_t kind = 0;
    std::string fileName;
    std::int32_t loop = 0;
    std::int32_t player_id = 0;
    std::int32_t unique = 0;
    float px = 0, py = 0, pz = 0;
    float delay_time = 0;
    float maxDistance = 0, minDistance = 0;
    std::int32_t noDestroy = 0;
    bool overlook = false;
};

/// The table "sound". The client's C++ code only uses the music of the login from it.
class SoundConfigData : public IConfigDataBase {
public:
    SoundConfigData() : IConfigDataBase(TableTextFormat::commaSeparated, RowCountType::int16) {}

    std::unordered_map<std::string, SoundStruct> configs;

private:
    void read(TableRowReader& reader) override;
};

}  // namespace client
