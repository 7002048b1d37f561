#include "client/config/views/SceneConfigData.h"

#include "client/resource/UrlManager.h"

#include <algorithm>

namespace client {

std::vector<std::shared_ptr<EffectSceneConfigData>> SceneConfigData::readEffects(TableCell& cell) {
    std::vector<std::shared_ptr<EffectSceneConfigData>> effects;
    for (const std::int32_t id : cell.as<std::vector<std::int32_t>>())
        effects.push_back(engine::make<EffectSceneConfigData>(id));
    return effects;
}

std::vector<std::int64_t> SceneConfigData::readConstructionIds(TableCell& cell) {
    std::vector<std::int64_t> ids;
    for (const std::int64_t id : cell.as<std::vector<std::int64_t>>())
        if (id > 0 && std::ranges::count(ids, id) == 0) ids.push_back(id);
    return ids;
}

engine::Colour SceneConfigData::readAmbientColour(TableCell& cell) {
    if (!cell.exists()) return {202 / 255.0f, 202 / 255.0f, 202 / 255.0f};
    TableCell red = cell[1], green = cell[2], blue = cell[3];
    return {readIntAsFloat(red) / 255, readIntAsFloat(green) / 255, readIntAsFloat(blue) / 255};
}

std::string SceneConfigData::lightMapPath(const std::string& file) const {
    return file.empty() ? "" : UrlManager::fixFileSuffix(resRoot() + file);
}

std::string SceneConfigData::lightMapInfoSrc() const {
    if (daytimeLightMap().empty() && nightLightMap().empty()) return "";
    return lightMapPath(std::to_string(sceneId()) + "_lightmapinfo");
}

}  // namespace client
