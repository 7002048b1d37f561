#include "client/config/views/EffectConfigData.h"

#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Random.h"

#include <algorithm>
#include <set>
#include <string>

namespace client {

std::shared_ptr<EffectConfigData> EffectConfigData::getEffectConfig(const std::string& id) {
    if (const auto cachedEffect = effectDic.find(id); cachedEffect != effectDic.end())
        return cachedEffect->second;
    const auto number = engine::tryReadNumber<std::int32_t>(id);
    if (!LuaConfigUtil::hasConfig({"tb_effect", number ? ConfigPathStep(*number) : id})) {
        static std::set<std::string>& loggedMissingIds = *new std::set<std::string>{""};
        if (loggedMissingIds.insert(id).second) engine::log::error("no tb_effect:{}", id);
        return nullptr;
    }
    return effectDic[id] =
               number ? engine::make<EffectConfigData>(*number) : engine::make<EffectConfigData>(id);
}

float EffectConfigData::randomDirNum() const {
    const auto [least, most] = std::minmax({minDirRangeNum(), maxDirRangeNum()});
    return static_cast<float>(engine::random::integer(least, most));
}

}  // namespace client
