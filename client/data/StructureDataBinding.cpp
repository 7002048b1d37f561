#include "client/data/StructureData.h"
#include "client/lua/TextOrNil.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindStructureData(const engine::script::Module& module) {
    module.bindClass<StructureData, ThingData>("StructureData")
        .constructors<StructureData()>()
        .readOnlyBy<&StructureData::configData>("configData")
        .readOnlyBy<&StructureData::canSelect>("canSelect")
        .field<&StructureData::buildState>("buildState")
        .field<&StructureData::fansAmount>("fansAmount")
        .field<&StructureData::manageLv>("manageLv")
        .field<&StructureData::manageExp>("manageExp")
        .field<&StructureData::level>("level")
        .readOnlyBy<&StructureData::lvModelSrc>("lvModelSrc")
        .readOnlyBy<&StructureData::lvSrcId>("lvSrcId")
        .readOnlyBy<&StructureData::daytimeLightMapSrc>("daytimeLightMapSrc")
        .readOnlyBy<&StructureData::nightLightMapSrc>("nightLightMapSrc")
        .readOnlyBy<&StructureData::lvDaytimeLightMapSrc>("lvDaytimeLightMapSrc")
        .readOnlyBy<&StructureData::lvNightLightMapSrc>("lvNightLightMapSrc")
        .readOnlyBy<[](const StructureData& data) { return textOrNil(data.lightMapInfoSrc()); }>(
            "lightMapInfoSrc")
        .property<std::int32_t, &StructureData::clothes_id, &StructureData::clothes_id>("clothes_id")
        .readOnlyBy<&StructureData::clothVo>("clothVo")
        .field<&StructureData::screenPos>("screenPos");
}

}  // namespace client
