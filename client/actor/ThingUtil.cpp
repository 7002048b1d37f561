#include "client/actor/ThingUtil.h"

#include "client/config/views/ConfigRow.h"

namespace client {

const BodilyConfigStruct& ThingUtil::getBodilyConfig(const std::string& cid) {
    constexpr const char* table = "tb_bodily";
    const auto known = bodilyConfigDic.find(cid);
    if (known != bodilyConfigDic.end()) return known->second;

    static const BodilyConfigStruct usual;
    const std::optional<bool> hasRow = LuaConfigUtil::findConfig({table, cid});
    if (!hasRow) return usual;  // the scripts can't tell yet
    if (!*hasRow) return bodilyConfigDic.emplace(cid, usual).first->second;

    BodilyConfigStruct body;
    const auto read = [&](const char* column, std::int32_t& has, engine::Vector3& vector) {
        const Cell cell({table, cid, column});
        if (cell.length() == 0) return;
        has = 1;
        vector = cell.as<engine::Vector3>();
    };
    read("box_center", body.hasCenter, body._center);
    read("box_size", body.hasSize, body._size);
    read("avatar_position", body.hasPosition, body._position);
    body.deadSound = LuaConfigUtil::getConfigString({table, cid, "master_model_die"});
    body.strikeSound = LuaConfigUtil::getConfigString({table, cid, "master_model_hurt"});
    return bodilyConfigDic.emplace(cid, std::move(body)).first->second;
}

}  // namespace client
