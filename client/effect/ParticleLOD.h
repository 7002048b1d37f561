#pragma once

#include "engine/render/ParticleSystem.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <vector>

namespace client {

/// Shows an effect in full, or with fewer parts and particles on weak devices. The downloaded content sets
/// which parts and how many particles.
class ParticleLOD final : public engine::Component {
public:
    struct ParticleCout {
        engine::Handle<engine::ParticleSystem> particlel;
        std::int32_t cout = 0;     ///< maximum number of particles at level 1
        std::int32_t maxCout = 0;  ///< maximum number at level 2, read from the particle system
    };

    /// The level of detail: 1 shows fewer parts and particles, 2 shows all. Other values change nothing.
    std::int32_t LODLevel = 2;
    std::vector<engine::Handle<engine::Transform>> m_High;  ///< parts that are only shown at level 2
    std::vector<ParticleCout> particleActive;

    void SetLevel(std::int32_t level);
    void UpdateLevel();

protected:
    void onEnabled() override { SetLevel(LODLevel); }

private:
    std::int32_t mLevel = -1;  ///< the level that is shown; -1 before the first one
};

}  // namespace client
