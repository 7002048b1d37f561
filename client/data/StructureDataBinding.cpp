#include "client/data/StructureData.h"
#include "client/lua/TextOrNil.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindStructureData(const engine::script::Module& module) {
    module.bindClass<StructureData, ThingData>("StructureData")
        .constructors<StructureData()>()
        .getter<&StructureData::configData>("configData")
        .getter<&StructureData::canSelect>("canSelect")
        .field<&StructureData::buildState>("buildState")
        .field<&StructureData::fansAmount>("fansAmount")
        .field<&StructureData::manageLv>("manageLv")
        .field<&StructureData::manageExp>("manageExp")
        .field<&StructureData::level>("level")
        .getter<&StructureData::lvModelSrc>("lvModelSrc")
        .getter<&StructureData::lvSrcId>("lvSrcId")
        .getter<&StructureData::daytimeLightMapSrc>("daytimeLightMapSrc")
        .getter<&StructureData::nightLightMapSrc>("nightLightMapSrc")
        .getter<&StructureData::lvDaytimeLightMapSrc>("lvDaytimeLightMapSrc")
        .getter<&StructureData::lvNightLightMapSrc>("lvNightLightMapSrc")
        .getter<[](const StructureData& data) { return textOrNil(data.lightMapInfoSrc()); }>(
            "lightMapInfoSrc")
        .property<std::int32_t, &StructureData::clothes_id, &StructureData::clothes_id>("clothes_id")
        .getter<&StructureData::clothVo>("clothVo")
        .field<&StructureData::screenPos>("screenPos");
}

}  // namespace client
