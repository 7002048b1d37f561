#include "client/effect/ParticleLOD.h"

#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

void ParticleLOD::SetLevel(std::int32_t level) {
    LODLevel = level;
    UpdateLevel();
}

void ParticleLOD::UpdateLevel() {
    if (LODLevel != 1 && LODLevel != 2) return;
    const bool wasEffectReduced = std::exchange(mLevel, LODLevel) == 1;
    const bool showsFullEffect = LODLevel == 2;
    for (const auto& part : m_High)
        if (part) part->object().shown(showsFullEffect);
    for (ParticleCout& entry : particleActive) {
        if (!entry.particlel) continue;
        if (!wasEffectReduced) entry.maxCout = entry.particlel->maxParticleCount;
        entry.particlel->maxParticleCount = showsFullEffect ? entry.maxCout : entry.cout;
    }
}

}  // namespace client
