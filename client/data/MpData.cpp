#include "client/data/MpData.h"

#include "client/config/views/LuaConfigUtil.h"
#include "client/data/ZhanQiHanger.h"

namespace client {

void MpData::cloakId(std::int32_t id) {
    _cloakId = id == 0 ? 0 : LuaConfigUtil::getConfigInt({"cloakInfo", id, "illusion"});
}

const MpData::AppearancePart& MpData::getOrCreatePart(PartSlot& slot, std::int64_t shape,
                                                      std::int32_t putOnType) const {
    if (!slot.part && slot.id != 0) {
        slot.part = engine::make<ZhanQiHanger>(std::to_string(shape), career);
        slot.part->putOnType = putOnType;
    }
    return slot.part;
}

}  // namespace client
