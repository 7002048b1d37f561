#include "client/config/views/EffectConfigData.h"

#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Random.h"

#include <algorithm>
#include <set>
#include <string>

namespace client {

std::shared_ptr<EffectConfigData> EffectConfigData::getEffectConfig(const std::string& str) {
    if (const auto known = effectDic.find(str); known != effectDic.end()) return known->second;
    const auto number = engine::tryReadNumber<std::int32_t>(str);
    if (!LuaConfigUtil::hasConfig({"tb_effect", number ? ConfigPathStep(*number) : str})) {
        static std::set<std::string>& missing = *new std::set<std::string>{""};
        if (missing.insert(str).second) engine::log::error("no tb_effect:{}", str);
        return nullptr;
    }
    return effectDic[str] =
               number ? engine::make<EffectConfigData>(*number) : engine::make<EffectConfigData>(str);
}

float EffectConfigData::randomDirNum() const {
    const auto [least, most] = std::minmax({minDirRangeNum(), maxDirRangeNum()});
    return static_cast<float>(engine::random::whole(least, most));
}

}  // namespace client
