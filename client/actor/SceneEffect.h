#pragma once

#include "client/actor/ThingPlayer.h"
#include "client/data/ThingData.h"

#include <cstdint>
#include <string>

namespace client {

/// The record of a SceneEffect: its model, and the position, rotation, scale and colour of the model.
class SceneEffectData : public ThingData {
public:
    std::string effectFile;  ///< name of a file in the folder "/effects/scsEffects/"
    std::string effectName;  ///< name of the model in that file
    float rotX = 0, rotY = 0, rotZ = 0;
    float scaX = 1, scaY = 1, scaZ = 1;  ///< if all three are 0, the scale is 1
    bool needSetEmissionColor = false;
    /// Each from 0 to 255.
    std::int32_t emissionColorR = 0, emissionColorG = 0, emissionColorB = 0, emissionColorA = 0;
    bool skillRelefectionInUltraSpace = false;  ///< if false, the floor "fs_jb" reflects only two layers
    std::int32_t renderLayer = -1;              ///< layer for all parts of the effect; -1 changes nothing

    const std::string& srcCid() const override { return effectFile; }
    const std::string& modelSrc() const override { return effectName; }
    const std::string& modelName() const override { return effectName; }
    engine::Vector3 scale() const override {
        const engine::Vector3 configuredScale(scaX, scaY, scaZ);
        return configuredScale == engine::Vector3(0) ? engine::Vector3(1) : configuredScale;
    }
    engine::Vector3 rot() const override { return {rotX, rotY, rotZ}; }
};

/// An effect that always plays at one point of a scene, like the smoke of a chimney.
class SceneEffect final : public ThingPlayer {
public:
    using ThingPlayer::ThingPlayer;

    std::string getBodyUrl() const override;
    void loadBodyComplete() override;

private:
    std::string getLuaTableStr() const override { return "SceneEffect"; }
    void setEmissionColor(const SceneEffectData& record) const;
    void handleRelfectionSkill() const;
};

}  // namespace client
