#pragma once

#include "engine/render/ParticleSystem.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <vector>

namespace client {

/// Shows an effect in full, or with fewer parts and particles on weak devices. What that means stands in the
/// content.
class ParticleLOD final : public engine::Component {
public:
    struct ParticleCout {
        engine::Handle<engine::ParticleSystem> particlel;
        std::int32_t cout = 0;     ///< the most of them at level 1
        std::int32_t maxCout = 0;  ///< and in full; read when they are reduced for the first time
    };

    std::int32_t LODLevel = 2;                              ///< 1 is reduced, 2 full; others change nothing
    std::vector<engine::Handle<engine::Transform>> m_High;  ///< only in full
    std::vector<ParticleCout> particleActive;

    void SetLevel(std::int32_t level);
    void UpdateLevel();

protected:
    void onEnabled() override { SetLevel(LODLevel); }

private:
    std::int32_t mLevel = -1;  ///< that it shows
};

}  // namespace client
