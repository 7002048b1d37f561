#pragma once

#include "client/story/AnimationCalculusBaseData.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class AnimationCalculusSectionData;

/// A sequence, a row of "tb_animation_set", as AnimationCalculusManager plays it: its sections one after the
/// other, with music in place of that of the scene. A section that can't be loaded is skipped.
class AnimationCalculusData final : public AnimationCalculusBaseData {
public:
    explicit AnimationCalculusData(std::int32_t id);

    PreLoadRes getPreLoadRes() const override;
    void startAnimation(const engine::VoidCallback& callback) override;
    void onEnterFrame() override;
    void dispose() override;

private:
    using Section = std::shared_ptr<AnimationCalculusSectionData>;

    void doNextAnimation() override;
    void onLoadPrefabCompleteCallBack();
    /// Null before the first one and behind the last one.
    Section curData() const;

    const std::string bgmStr;
    std::vector<Section> _list;
    std::int32_t curIdx = -1;
};

}  // namespace client
