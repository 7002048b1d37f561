#include "client/config/views/PlayerHangerConfig.h"

#include "engine/core/Log.h"
#include "engine/core/Number.h"

namespace client {

std::shared_ptr<PlayerHangerItem> PlayerHangerConfig::getHangerItem(const std::string& id) {
    if (id.empty()) engine::log::info("getHangerItem:{}", id);
    const auto number = engine::tryReadNumber<std::int32_t>(id);
    if (!LuaConfigUtil::hasConfig({"tb_playerHanger", number ? ConfigPathStep(*number) : id})) return nullptr;
    return findOrCreateRowView(dic, number ? std::to_string(*number) : id);
}

}  // namespace client
