#pragma once

#include "client/config/views/PlayerHangerConfig.h"
#include "client/core/Direction2D.h"
#include "client/data/IPlayerEqu.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// A part of an actor's appearance, from the row `shape` of the table "tb_playerHanger". If there is no such
/// row, `shape` is the name of the model.
class ZhanQiHanger : public IPlayerEqu {
public:
    ZhanQiHanger(std::int32_t shape, std::int32_t career) : ZhanQiHanger(std::to_string(shape), career) {}
    ZhanQiHanger(const std::string& shape, std::int32_t career)
        : shapeStr(shape), career(career), phi(PlayerHangerConfig::getHangerItem(shape)) {}

    const std::string& getFloder() const override { return phi ? phi->floder() : emptyText; }
    const std::string& getModelFile() const override { return phi ? phi->fileName() : shapeStr; }
    const std::string& getModelId() const override { return phi ? phi->modelName() : shapeStr; }
    const std::string& getNormalHangPoint(std::int32_t) const override {
        return phi ? phi->hang() : emptyText;
    }
    const std::string& getFightHangPoint(std::int32_t) const override {
        return phi ? phi->hang() : emptyText;
    }
    const std::vector<std::string>& exEffectList() const override {
        return phi ? phi->effects() : emptyTexts;
    }

    /// An offset for the numbers of the rider's actions. Nothing adds it so far.
    std::int32_t actOffset() const { return phi && phi->actAdd() != 0 ? phi->actAdd() : 20000; }
    float getNameOffset() const { return phi && phi->nameOffset() != 0 ? phi->nameOffset() : 0.8f; }
    const std::string& hideShader() const {
        static const std::string defaultShader = "Custom_zuoqi_mesh_hide1";
        return phi && !phi->hideShader().empty() ? phi->hideShader() : defaultShader;
    }

    engine::Vector3 localscale() const { return phi ? phi->getCareerSca(career) : engine::Vector3(1); }
    engine::Vector3 localUIScale() const { return engine::Vector3(1); }
    engine::Vector3 localposion() const { return {}; }
    engine::Rotation localrotion() const { return phi ? phi->getCareerRot(career) : Direction2D::ZERO; }

private:
    const std::string shapeStr;
    const std::int32_t career;
    const std::shared_ptr<const PlayerHangerItem> phi;
};

}  // namespace client
