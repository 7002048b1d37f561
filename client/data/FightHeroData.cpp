#include "client/data/FightHeroData.h"

namespace client {

std::int32_t FightHeroData::heroId() const {
    std::int64_t id = objId;
    while (id > 9999) id /= 10;
    return static_cast<std::int32_t>(id);
}

const std::string& FightHeroData::modelFolder() const {
    static const std::string folder = "hero/";
    return folder;
}

}  // namespace client
