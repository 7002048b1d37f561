#pragma once

#include "client/story/TimeLineUtil.h"
#include "engine/timeline/ClipBehaviour.h"

#include <cstdint>
#include <vector>

namespace client {

/// Hides the portraits of the heroes `heroIds`. Heroes without a portrait are ignored.
class HideHeroBehaviour final : public engine::ClipBehaviour {
public:
    std::vector<std::int32_t> heroIds;

    void onFrame(const engine::ClipTime& /*clip*/) override {
        TimeLineUtil::getInstance().removeHeroImg(heroIds);
    }
};

/// Hides the guide of the story and his speech bubble.
class HideHeroGuideBehaviour final : public engine::ClipBehaviour {
public:
    void onFrame(const engine::ClipTime& /*clip*/) override {
        if (const auto guide = TimeLineUtil::getInstance().object("heroGuideObj")) guide->shown(false);
    }
};

}  // namespace client
