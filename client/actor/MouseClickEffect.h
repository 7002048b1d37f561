#pragma once

#include "client/actor/ThingPlayer.h"
#include "client/data/ThingData.h"

#include <cstdint>
#include <string>

namespace client {

class MouseClickData final : public ThingData {
public:
    /// The roleId of the MouseClickEffect.
    static constexpr std::int32_t MOUSE_EFFECT_ID = 3000;

    const std::string& srcCid() const override { return markerModelName; }
    const std::string& modelSrc() const override { return markerModelName; }
    using ThingData::isShowName;
    bool isShowName() const override { return false; }
    using ThingData::showShadow;
    bool showShadow() const override { return false; }

private:
    static inline const std::string markerModelName = "dimiantexiao";
};

/// A marker on the ground, at the point that the player has clicked.
class MouseClickEffect final : public ThingPlayer {
public:
    using ThingPlayer::ThingPlayer;
    bool isInView() override { return true; }
};

}  // namespace client
