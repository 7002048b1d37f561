#pragma once

#include "client/story/AnimationCalculusBaseData.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class AnimationCalculusSectionData;

/// An animation sequence, defined by a row of "tb_animation_set". It plays its sections one after the other,
/// and replaces the music of the scene by its own. A section that can't be loaded is skipped.
class AnimationCalculusData final : public AnimationCalculusBaseData {
public:
    explicit AnimationCalculusData(std::int32_t id);

    PreLoadFiles getPreLoadRes() const override;
    void startAnimation(const engine::VoidCallback& callback) override;
    void onEnterFrame() override;
    void dispose() override;

private:
    using Section = std::shared_ptr<AnimationCalculusSectionData>;

    void doNextAnimation() override;
    void onLoadPrefabCompleteCallBack();
    /// The section that is playing; null before the first section and after the last one.
    Section curData() const;

    const std::string bgmStr;
    std::vector<Section> _list;
    std::int32_t curIdx = -1;
};

}  // namespace client
