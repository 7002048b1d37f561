#pragma once

#include "engine/render/volume/VolumeProfile.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace engine {

/// Applies effects to the finished 3D picture on the screen for as long as this component is live, but never
/// to the user interface above it. Several volumes can work at once. If two of them set the same value of an
/// effect, the value of the younger volume counts.
class Volume final : public Component {
public:
    Volume();

    /// Without a profile, the volume has no effect.
    Handle<VolumeProfile> profile;

    /// All live volumes, the oldest first.
    static const std::vector<Handle<Volume>>& all();

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    const std::uint64_t creationNumber;  ///< higher for volumes that were created later
};

}  // namespace engine
