#pragma once

#include "client/config/views/ConfigRow.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// A room of the main hall. The rooms are numbered from 1, without gaps.
class UIRoomConfigData : public engine::Shared, protected ConfigRow {
public:
    /// Null if there is no such room.
    static std::shared_ptr<UIRoomConfigData> getConfigDataBysId(std::int64_t id) {
        return LuaConfigUtil::hasConfig({configStr, id}) ? findOrCreateRowView(dic, id) : nullptr;
    }
    static std::int32_t getConfigLength() { return LuaConfigUtil::getConfigLength(configStr); }
    explicit UIRoomConfigData(std::int64_t id) : ConfigRow(configStr, id), _uiroomId(id) {}

    std::int64_t uiroomId() const { return _uiroomId; }
    Column<std::string> funName{this, "fun_name"};
    Column<std::string> modelSrc{this, "prefab_src", nameOrDefault};
    Column<std::string> modelName{this, "prefab_name", nameOrDefault};
    Column<engine::Vector3> modelPos{this, "model_pos"};
    Column<std::int32_t> dirY{this, "dir_y"};
    Column<std::int32_t> neverShow{this, "never_show"};
    bool bNeverShow() const { return neverShow() == 1; }

    Column<engine::Vector3> hallscene_mainlight_rot{this, "hallscene_mainlight_rot"};
    Column<std::int32_t> directlightOff{this, "directlight_off"};
    Column<std::int32_t> room_camera_fov{this, "cam_fov"};
    Column<std::int32_t> room_camera_fov2{this, "cam_fov2"};
    Column<std::string> animatorclipName{this, "animatorclip_name"};

private:
    static constexpr const char* configStr = "tb_uiroom";
    /// The name "null" stands for a room without a model.
    static std::string nameOrDefault(TableCell& cell) {
        const std::string text = cell.as<std::string>();
        return text.empty() ? "null" : text;
    }

    const std::int64_t _uiroomId;
    static inline RowViews<UIRoomConfigData, std::int64_t> dic;
};

}  // namespace client
