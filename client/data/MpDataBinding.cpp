#include "client/data/JingLingAddData.h"
#include "client/data/MpData.h"
#include "engine/core/Value.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindMpData(const engine::script::Module& module) {
    using Id = std::int32_t;
    module.bindClass<MpData, AnData>("MpData")
        .constructors<MpData()>()
        .field<&MpData::career>("career")
        .field<&MpData::transId>("transId")
        .accessors<[](const MpData& data) { return data.curState; },
                   [](MpData& data, const std::shared_ptr<ActionState>& state) {
                       if (state) data.curState = state;  // never null, because the C++ code uses it
                   }>("curState")
        .property<Id, &MpData::fairyId, &MpData::fairyId>("fairyId")
        .getter<&MpData::fairyData>("fairyData")
        .property<Id, &MpData::faqiId, &MpData::faqiId>("faqiId")
        .getter<&MpData::faqiData>("faqiData")
        .property<Id, &MpData::spoorId, &MpData::spoorId>("spoorId")
        .getter<&MpData::spoorData>("spoorData")
        .property<Id, &MpData::fashionHeadId, &MpData::fashionHeadId>("fashionHeadId")
        .getter<&MpData::fashionHeadData>("fashionHeadData")
        .property<Id, &MpData::longmaiId, &MpData::longmaiId>("longmaiId")
        .getter<&MpData::longmaiData>("longmaiData")
        .property<Id, &MpData::jinglingId, &MpData::jinglingId>("jinglingId")
        .property<Id, &MpData::cloakId, &MpData::cloakId>("cloakId")
        .getter<[](const MpData&) { return engine::Value(); }>("cloakData")  // always nil
        .field<&MpData::mount_id>("mount_id")
        .getter<&MpData::mountsData>("mountsData")
        .getter<&MpData::weaponVo>("weaponVo")
        .getter<&MpData::wingData>("wingData")
        .field<&MpData::comountConfigId>("comountConfigId")
        .field<&MpData::comountRoleId>("comountRoleId")
        .field<&MpData::comountOwner>("comountOwner")
        .getter<&MpData::isInComount>("isInComount")
        .getter<&MpData::isComountOwner>("isComountOwner")
        .field<&MpData::pet_id>("pet_id")
        .field<&MpData::escort_id>("escort_id")
        .field<&MpData::coplayerID>("coplayerID");
}

void bindJingLingAddData(const engine::script::Module& module) {
    module.bindClass<JingLingAddData>("JingLingAddData")
        .constructors<JingLingAddData()>()
        .getter<&JingLingAddData::selfId>("selfId")
        .field<&JingLingAddData::ownerId>("ownerId")
        .field<&JingLingAddData::sharpId>("sharpId")
        .field<&JingLingAddData::px>("px")
        .field<&JingLingAddData::py>("py")
        .field<&JingLingAddData::pz>("pz");
}

}  // namespace client
