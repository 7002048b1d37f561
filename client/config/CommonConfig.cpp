#include "client/config/CommonConfig.h"

#include "client/lua/LuaManager.h"

namespace client {

std::int32_t CommonConfig::getLimit(const std::string& row) {
    const auto known = commonIntDic.find(row);
    if (known != commonIntDic.end()) return known->second;
    const auto read = LuaManager::getInstance().getFuntion("getConfigInLuaInt");
    if (!read) return 0;
    const auto limit = read.call<std::int32_t>("tb_global_const", row, "value");
    return commonIntDic[row] = limit;
}

}  // namespace client
