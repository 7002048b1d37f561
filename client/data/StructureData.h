#pragma once

#include "client/config/views/ConstructionConfigData.h"
#include "client/data/FashionVO.h"
#include "client/data/ThingData.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// The record of a building in a town: its row in the table "tb_structure", its state and its look.
class StructureData : public ThingData {
public:
    /// Null if there is no such building.
    std::shared_ptr<ConstructionConfigData> configData() const {
        return ConstructionConfigData::getConfigDataBysId(objId);
    }
    bool canSelect() const;

    // Set by TownSceneManager.
    std::int32_t buildState = 0;  ///< 1: the building is built
    std::int32_t fansAmount = 0;
    std::int32_t manageLv = 0, manageExp = 0;
    std::int32_t level = -1;  ///< -1 if the level isn't known

    // The names of the building's bundle and model. A model without a name in the building's row has the name
    // of the bundle, and a bundle without one has the building's id.
    const std::string& srcCid() const override;
    const std::string& modelSrc() const override;
    const std::string& modelName() const override { return modelSrc(); }
    engine::Vector3 scale() const override;
    // The model for the building's level; empty if there is none.
    const std::string& lvModelSrc() const { return textForLevel("modelFile"); }
    const std::string& lvSrcId() const { return textForLevel("modelId"); }

    // Paths of the files with the baked light; empty if the building has none.
    std::string daytimeLightMapSrc() const;
    std::string nightLightMapSrc() const;
    // A building has the same baked light at all levels.
    std::string lvDaytimeLightMapSrc() const { return daytimeLightMapSrc(); }
    std::string lvNightLightMapSrc() const { return nightLightMapSrc(); }
    std::string lightMapInfoSrc() const;

    /// The building's special look, a row of the table "fashion"; 0: none.
    std::int32_t clothes_id() const { return _clothes_id; }
    void clothes_id(std::int32_t id);
    const std::shared_ptr<FashionVO>& clothVo() const { return _clothesVo; }

    engine::Vector3 screenPos{};  ///< only scripts use this

private:
    const std::string& textForLevel(const char* column) const;
    /// Not cached, because objId or the tables may still change.
    const std::string& idAsName() const { return _idText = std::to_string(objId); }

    std::int32_t _clothes_id = 0;
    std::shared_ptr<FashionVO> _clothesVo;
    mutable std::string _srcId, _modelSrc;  ///< empty until they are read from the table
    mutable std::string _idText;
};

}  // namespace client
