#pragma once

#include "client/config/views/ConfigRow.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// A building of the town, from the table "tb_structure".
class ConstructionConfigData : public engine::Shared, protected ConfigRow {
public:
    /// Null if there is no such building.
    static std::shared_ptr<ConstructionConfigData> getConfigDataBysId(std::int64_t id) {
        return LuaConfigUtil::hasConfig({configStr, id}) ? findOrCreateRowView(dic, id) : nullptr;
    }
    explicit ConstructionConfigData(std::int64_t id) : ConfigRow(configStr, id), _structreId(id) {}

    std::int64_t structreId() const { return _structreId; }
    Column<std::string> name{this, "name"};
    Column<std::int32_t> buildCond{this, "build_cond"};

    // Conditions for showing the building.
    Column<std::int32_t> openFunId{this, "openFunId"};    ///< the player must have unlocked this feature
    Column<std::int32_t> unOpenShow{this, "unOpenShow"};  ///< 1 or 2: shown even if that feature is locked
    bool canShow() const;

    // The position and the model of the building.
    Column<std::int32_t> sceneId{this, "sceneId"};
    Column<engine::Vector3> showPos{this, "showPos"};
    Column<std::int32_t> dir{this, "dir"};
    Column<engine::Vector3> scaleVec{this, "scale", uniformScale};
    Column<std::string> jid{this, "jid", readNameOrId};
    const std::string& modelSrc() const { return explicitModel().empty() ? jid() : explicitModel(); }
    std::string daytimeLightMapSrc() const { return lightMapPath(daytimeLightMap()); }
    std::string nightLightMapSrc() const { return lightMapPath(nightLightMap()); }

    // Camera and sound when the building is selected.
    Column<float> selectOrthographic{this, "selectOrthographic"};
    Column<engine::Vector3> selectLookPos{this, "selectLookPos"};
    Column<std::string> selectedSound{this, "selectedSound"};

    // What a click on the building does.
    Column<bool> canClick{this, "canClick"};
    Column<std::int32_t> clickType{this, "clickType"};
    Column<std::string> param{this, "param"};
    void showClickInfo() const;

private:
    static constexpr const char* configStr = "tb_structure";
    static engine::Vector3 uniformScale(TableCell& cell) { return engine::Vector3(cell.as<float>()); }
    static std::string lightMapPath(const std::string& file);

    const std::int64_t _structreId;
    Column<std::string> explicitModel{this, "modelSrc"};
    Column<std::string> daytimeLightMap{this, "daytimeLightMapSrc"};
    Column<std::string> nightLightMap{this, "nightLightMapSrc"};

    static inline RowViews<ConstructionConfigData, std::int64_t> dic;
};

}  // namespace client
