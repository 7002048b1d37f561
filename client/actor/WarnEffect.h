#pragma once

#include "client/actor/ThingPlayer.h"
#include "client/data/ThingData.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

class WarnEffectData final : public ThingData {
public:
    std::string outAtlas, outSprite;
    std::string insideAtlas, insideSprite;
    std::int32_t outside_r = 0, inside_r = 0;  ///< radii, in pixels of the sprites
    float lastTime = 0;                        ///< real time at which the warning disappears

    using ThingData::isShowName;
    bool isShowName() const override { return false; }
    using ThingData::showShadow;
    bool showShadow() const override { return false; }
};

/// Warns of an attack with a ring on the ground. A second ring grows inside the first one again and again,
/// each time for 88 seconds divided by the record's `spd`.
class WarnEffect final : public ThingPlayer {
public:
    using ThingPlayer::ThingPlayer;

    bool checkIsShield() const override { return false; }
    void loadBody() override;
    void clearRes() override;
    void frameScript(float deltaTime = 0) override;

private:
    std::shared_ptr<AtlasImage> outRing;
    std::shared_ptr<AtlasImage> insideRing;
    float curAngle = 0;
};

}  // namespace client
