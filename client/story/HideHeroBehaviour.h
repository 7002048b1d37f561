#pragma once

#include "client/story/TimeLineUtil.h"
#include "engine/timeline/ClipBehaviour.h"

#include <cstdint>
#include <vector>

namespace client {

/// Hides the portraits of heroes. Those that aren't there don't matter.
class HideHeroBehaviour final : public engine::ClipBehaviour {
public:
    std::vector<std::int32_t> heroIds;

    void onProcess(const engine::ClipTime& /*clip*/) override {
        TimeLineUtil::getInstance().removeHeroImg(heroIds);
    }
};

/// Hides the guide with his bubble.
class HideHeroGuideBehaviour final : public engine::ClipBehaviour {
public:
    void onProcess(const engine::ClipTime& /*clip*/) override {
        if (const auto guide = TimeLineUtil::getInstance().object("heroGuideObj")) guide->shown(false);
    }
};

}  // namespace client
