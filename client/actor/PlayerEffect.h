#pragma once

#include "client/actor/OtherBase.h"
#include "client/data/PlayerHangerItem.h"

#include <memory>
#include <string>
#include <vector>

namespace client {

/// A row of "tb_playerHanger", and the size of the ThingPlayer to which the row's model is attached.
class PlayerEffectData : public engine::Shared {
public:
    explicit PlayerEffectData(std::string id);
    void setModelSize(const engine::Vector3& boxSize, const engine::Vector3& scale);

    bool hasConfigData() const { return phi != nullptr; }
    const std::string& srcId() const { return _srcId; }
    const std::string& typeString() const { return phi->floder(); }
    const std::string& fileName() const { return phi->fileName(); }
    const std::string& modelName() const { return phi->modelName(); }
    const std::string& bone() const { return phi->hang(); }
    /// Whether the effect is attached to avatar() of the ThingPlayer, and not to root().
    bool isAttachedToModel() const { return !bone().empty() && bone() != "base"; }
    std::int32_t posType() const { return phi->posType(); }
    const engine::Vector3& modelBoxSize() const { return _modelBoxSize; }
    const engine::Vector3& modelScale() const { return _modelScale; }
    const engine::Rotation& rot() const { return phi->rot(); }
    engine::Vector3 sca() const;
    std::vector<std::string> exEffectList() const {
        return phi ? phi->effects() : std::vector<std::string>();
    }

    std::int32_t type = 0;  ///< a constant of PlayerEffect, like BUFF_EFFECT

private:
    const std::string _srcId;
    const std::shared_ptr<const PlayerHangerItem> phi;
    engine::Vector3 _modelBoxSize{1};
    engine::Vector3 _modelScale{1};
};

class PlayerEffect final : public OtherBase {
public:
    static constexpr std::int32_t BUFF_EFFECT = 1;
    static constexpr std::int32_t SELECTED_EFFECT = 2;
    static constexpr std::int32_t SKILL_EFFECT = 3;
    static constexpr std::int32_t NPC_TASK_HEAD_EFFECT = 6;

    PlayerEffect(std::shared_ptr<PlayerEffectData> data, Transform owner, Transform avatar);

    const std::shared_ptr<PlayerEffectData>& data() const { return _data; }
    /// Sets position, rotation and scale of the model, as its row in "tb_playerHanger" says.
    void updateState();

private:
    std::string getModelName() const override { return _data->modelName(); }
    std::string getFilePath() const override;
    void loadModelComplete() override;

    const std::shared_ptr<PlayerEffectData> _data;
};

}  // namespace client
