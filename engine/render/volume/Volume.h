#pragma once

#include "engine/render/volume/VolumeProfile.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace engine {

/// Changes the finished 3D picture on the screen for as long as it is live, never the user interface above
/// it. Several work at once; where two set the same value of an effect, that of the younger one counts.
class Volume final : public Component {
public:
    Volume();

    /// Without a profile nothing changes.
    Handle<VolumeProfile> profile;

    /// All live ones, the oldest first.
    static const std::vector<Handle<Volume>>& all();

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    const std::uint64_t number;  ///< higher for younger ones
};

}  // namespace engine
