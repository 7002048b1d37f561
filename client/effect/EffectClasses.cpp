#include "client/effect/EffectUitl.h"
#include "client/effect/ParticleLOD.h"
#include "client/effect/RenderQueueModifier.h"
#include "engine/core/Class.h"

namespace client {

void registerEffectClasses() {
    using engine::Component;
    using engine::describe;

    describe<NeverChangeShader, Component>("NeverChangeShader");
    describe<ParticleLOD::ParticleCout>("ParticleCout")
        .field<&ParticleLOD::ParticleCout::particlel>("particlel")
        .field<&ParticleLOD::ParticleCout::cout>("cout");
    describe<ParticleLOD, Component>("ParticleLOD")
        .field<&ParticleLOD::LODLevel>("LODLevel")
        .field<&ParticleLOD::m_High>("m_High")
        .field<&ParticleLOD::particleActive>("particleActive")
        .method<&ParticleLOD::SetLevel>("SetLevel");
    describe<RenderQueueModifier, Component>("RenderQueueModifier")
        .field<&RenderQueueModifier::m_target>("m_target")
        .field<&RenderQueueModifier::offset>("offset")
        .field<&RenderQueueModifier::m_type>("m_type")
        .field<&RenderQueueModifier::m_sortType>("m_sortType");
}

}  // namespace client
