#pragma once

#include "client/config/views/PlayerHangerConfig.h"
#include "client/data/IPlayerEqu.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// A costume, from the table "fashion". Actors of all careers wear the same model.
class FashionVO : public IPlayerEqu, protected ConfigRow {
public:
    explicit FashionVO(std::int32_t id) : ConfigRow("fashion", id), _fashionId(id) {}

    const std::string& getFloder() const override { return emptyText; }
    const std::string& getModelFile() const override { return modelFile(); }
    const std::string& getModelId() const override { return modelId(); }
    const std::string& getNormalHangPoint(std::int32_t) const override { return boneNameNormal(); }
    const std::string& getFightHangPoint(std::int32_t) const override { return boneNameFight(); }
    const std::vector<std::string>& exEffectList() const override {
        const auto hanger = PlayerHangerConfig::getHangerItem(std::to_string(_fashionId));
        return hanger ? hanger->effects() : emptyTexts;  // stays valid, because rows are never freed
    }
    bool shieldYuanShen() const { return false; }

    // Lists with one element for each bone to which the costume is attached.
    Column<std::vector<std::string>> getNormalHangPoints{this, "boneNameNormal"};
    Column<std::vector<std::string>> getFightHangPoints{this, "boneNameFight"};
    Column<std::vector<engine::Vector3>> getNormalPos{this, "normalPos"};
    Column<std::vector<engine::Vector3>> getFightPos{this, "fightPos"};
    Column<std::vector<engine::Rotation>> getNormalRot{this, "normalRot"};
    Column<std::vector<engine::Rotation>> getFightRot{this, "fightRot"};
    Column<std::vector<engine::Vector3>> getNormalSca{this, "normalSca"};
    Column<std::vector<engine::Vector3>> getFightSca{this, "fightSca"};

private:
    const std::int32_t _fashionId;
    Column<std::string> modelFile{this, "modelFile"};
    Column<std::string> modelId{this, "modelId"};
    Column<std::string> boneNameNormal{this, "boneNameNormal"};
    Column<std::string> boneNameFight{this, "boneNameFight"};
};

}  // namespace client
