#include "engine/core/Class.h"
#include "engine/render/CameraMembers.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Quality.h"
#include "engine/render/RenderAssets.h"
#include "engine/render/RendererMembers.h"
#include "engine/render/light/LightMembers.h"
#include "engine/render/light/Lightmaps.h"
#include "engine/render/light/PlanarMirror.h"
#include "engine/render/volume/Volume.h"

namespace engine {

void registerRenderClasses() {
    registerRenderAssetKinds();
    registerVolumeAssetKind();

    describe<Camera, Component>("Camera")
        .members(cameraMembers())
        .field<&Camera::rendersShadows>("rendersShadows")
        .field<&Camera::edgeSmoothing>("edgeSmoothing")
        .field<&Camera::usesOcclusionCulling>("leavesOutHidden")
        .field<&Camera::isDeferred>("isDeferred")
        .field<&Camera::isHdr>("isHdr")
        .field<&Camera::isMultisampled>("isMultisampled");
    describe<TextureStreaming, Component>("TextureStreaming")
        .property<float, &TextureStreaming::mipBias, &TextureStreaming::mipBias>("mipBias");

    describe<Volume, Component>("Volume").field<&Volume::profile>("profile");

    using Materials = std::vector<Handle<Material>>;
    describe<Renderer, Component>("Renderer")
        .members(rendererMembers())
        .property<Materials, &Renderer::materialsForObjectCopy, &Renderer::sharedMaterials>("materials");
    describe<MeshHolder, Component>("MeshHolder")
        .property<Handle<Mesh>, &MeshHolder::meshForObjectCopy, &MeshHolder::sharedMesh>("mesh");
    describe<MeshRenderer, Renderer>("MeshRenderer");
    describe<SkinnedMeshRenderer, Renderer>("SkinnedMeshRenderer")
        .field<&SkinnedMeshRenderer::mesh>("mesh")
        .field<&SkinnedMeshRenderer::bones>("bones");

    describe<Light, Component>("Light").members(lightMembers());
    describe<Surroundings, Component>("Surroundings").members(surroundingsMembers());
    describe<Lightmap>("Lightmap")
        .field<&Lightmap::colour>("colour")
        .field<&Lightmap::direction>("direction")
        .field<&Lightmap::shadowMask>("shadowMask");
    describe<PlanarMirror, Component>("PlanarMirror")
        .field<&PlanarMirror::layers>("layers")
        .field<&PlanarMirror::resolutionScale>("resolution");
    describe<SceneLightmaps, Component>("SceneLightmaps").field<&SceneLightmaps::maps>("maps");

    describe<ParticleSystem, Renderer>("ParticleSystem")
        .field<&ParticleSystem::isLooping>("isLooping")
        .field<&ParticleSystem::playsOnAwake>("playsOnAwake")
        .field<&ParticleSystem::stopAction>("stopAction")
        .field<&ParticleSystem::scaling>("scaling")
        .field<&ParticleSystem::ignoresTimeScale>("ignoresTimeScale")
        .field<&ParticleSystem::speed>("speed")
        .field<&ParticleSystem::maxParticleCount>("largestCount")
        .field<&ParticleSystem::duration>("duration")
        .field<&ParticleSystem::rate>("rate")
        .field<&ParticleSystem::burst>("burst")
        .field<&ParticleSystem::life>("life")
        .field<&ParticleSystem::startSpeed>("startSpeed")
        .field<&ParticleSystem::startSize>("startSize")
        .field<&ParticleSystem::startTurn>("startTurn")
        .field<&ParticleSystem::turnSpeed>("turnSpeed")
        .field<&ParticleSystem::spread>("spread")
        .field<&ParticleSystem::radius>("radius")
        .field<&ParticleSystem::gravity>("gravity")
        .field<&ParticleSystem::usesWorldSpace>("staysBehind")
        .field<&ParticleSystem::liesFlat>("liesFlat")
        .field<&ParticleSystem::trail>("trail")
        .field<&ParticleSystem::colour>("colour")
        .field<&ParticleSystem::endColour>("endColour")
        .field<&ParticleSystem::sizeOverLife>("sizeOverLife");
}

}  // namespace engine
