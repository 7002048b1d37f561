#include "client/scene/light/LightingMapInfoData.h"

#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"

namespace client {
namespace {

std::string toDaytimeName(const std::string& name) {
    return engine::text::replaceAll(name, "night", "daytime");
}
std::string toNightName(const std::string& name) {
    return engine::text::replaceAll(name, "daytime", "night");
}

}  // namespace

void lightmapRenderInfo::lightmapColorName(const std::string& name) {
    _lightmapColorName_daytime = toDaytimeName(name);
    _lightmapColorName_night = toNightName(name);
}

void lightmapRenderInfo::lightmapDirName(const std::string& name) {
    _lightmapDirName_daytime = toDaytimeName(name);
    _lightmapDirName_night = toNightName(name);
}

LightingMapInfoData::LightingMapInfoData(const std::string& configStr) {
    if (configStr.empty()) return;
    const engine::Json config = engine::Json::read(configStr);
    for (const auto& [name, entry] : config.members()) {
        lightmapRenderInfo info;
        info.renderName = name;
        info.lightmapIndex = entry["lightmapIndex"].toInt32();
        if (const engine::Json& offsetScale = entry["lightmapOffsetScale"]; !offsetScale.isNull()) {
            if (offsetScale.list().size() < 4)
                throw engine::FormatError("the lightmapOffsetScale of {} has fewer than four numbers", name);
            info.lightmapOffsetScale = {offsetScale[0].toFloat(), offsetScale[1].toFloat(),
                                        offsetScale[2].toFloat(), offsetScale[3].toFloat()};
        }
        info.lightmapColorName(entry["lightmapColorName"].toText());
        info.lightmapDirName(entry["lightmapDirName"].toText());
        lightmapInfoDic[name] = std::move(info);
    }
}

const lightmapRenderInfo* LightingMapInfoData::getRenderLightMapInfo(const std::string& renderName) const {
    const auto found = lightmapInfoDic.find(renderName);
    return found == lightmapInfoDic.end() ? nullptr : &found->second;
}

}  // namespace client
