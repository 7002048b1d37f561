#include "client/data/StructureData.h"

#include "client/resource/UrlManager.h"

namespace client {

bool StructureData::canSelect() const {
    const auto config = configData();
    return config && config->canClick();
}

const std::string& StructureData::srcCid() const {
    if (!_srcId.empty()) return _srcId;
    const auto config = configData();
    return config ? _srcId = config->jid() : idAsName();
}

const std::string& StructureData::modelSrc() const {
    if (!_modelSrc.empty()) return _modelSrc;
    const auto config = configData();
    return config ? _modelSrc = config->modelSrc() : idAsName();
}

engine::Vector3 StructureData::scale() const {
    const auto config = configData();
    return config ? config->scaleVec() : engine::Vector3(1);
}

const std::string& StructureData::textForLevel(const char* column) const {
    return LuaConfigUtil::getConfigString({"structure_upgrade", objId * 1000 + level, column});
}

std::string StructureData::daytimeLightMapSrc() const {
    const auto config = configData();
    return config ? config->daytimeLightMapSrc() : "";
}

std::string StructureData::nightLightMapSrc() const {
    const auto config = configData();
    return config ? config->nightLightMapSrc() : "";
}

std::string StructureData::lightMapInfoSrc() const {
    if (daytimeLightMapSrc().empty() && nightLightMapSrc().empty()) return "";
    return UrlManager::fixFileSuffix("/model/constructions/" + modelSrc() + "_lightmapinfo");
}

void StructureData::clothes_id(std::int32_t id) {
    if (id == _clothes_id) return;
    _clothes_id = id;
    _clothesVo = id == 0 ? nullptr : engine::make<FashionVO>(id);
}

}  // namespace client
