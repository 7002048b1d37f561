#pragma once

#include "client/config/views/ConstructionConfigData.h"
#include "client/data/FashionVO.h"
#include "client/data/ThingData.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// The record of a building in a town: its row of "tb_structure", how far it is built, and how it is dressed.
class StructureData : public ThingData {
public:
    /// None when there is no such building.
    std::shared_ptr<ConstructionConfigData> configData() const {
        return ConstructionConfigData::getConfigDataBysId(objId);
    }
    bool canSelect() const;

    // The town tells it.
    std::int32_t buildState = 0;  ///< 1 is built
    std::int32_t fansAmount = 0;
    std::int32_t manageLv = 0, manageExp = 0;
    std::int32_t level = -1;  ///< -1 when it tells nothing

    // A model without a name is called after the building.
    const std::string& srcCid() const override;
    const std::string& modelSrc() const override;
    const std::string& modelName() const override { return modelSrc(); }
    engine::Vector3 scale() const override;
    // The model of its level, if there is one.
    const std::string& lvModelSrc() const { return ofLevel("modelFile"); }
    const std::string& lvSrcId() const { return ofLevel("modelId"); }

    // Baked light, as full paths; empty when it has none.
    std::string daytimeLightMapSrc() const;
    std::string nightLightMapSrc() const;
    std::string lvDaytimeLightMapSrc() const {
        return daytimeLightMapSrc();
    }  // levels have none of their own
    std::string lvNightLightMapSrc() const { return nightLightMapSrc(); }
    std::string lightMapInfoSrc() const;

    /// A costume; 0 is none.
    std::int32_t clothes_id() const { return _clothes_id; }
    void clothes_id(std::int32_t id);
    const std::shared_ptr<FashionVO>& clothVo() const { return _clothesVo; }

    engine::Vector3 screenPos{};  ///< the scripts' own

private:
    const std::string& ofLevel(const char* column) const;
    /// Not remembered: it may get its id, or the tables may come, later.
    const std::string& nameless() const { return _idText = std::to_string(objId); }

    std::int32_t _clothes_id = 0;
    std::shared_ptr<FashionVO> _clothesVo;
    mutable std::string _srcId, _modelSrc;  ///< empty until they are needed first
    mutable std::string _idText;
};

}  // namespace client
