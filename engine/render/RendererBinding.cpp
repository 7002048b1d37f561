#include "engine/render/DrawCall.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/RendererMembers.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"

namespace engine {

void bindDrawCall(const script::Module& module) {
    // All values are read-only, because the Panel that owns the draw call sets them.
    module.bindClass<DrawCall, Tracked>("DrawCall")
        .readOnlyField<&DrawCall::queue>("queue")
        .readOnlyField<&DrawCall::sortingOrder>("sortingOrder")
        .readOnlyField<&DrawCall::panelDepth>("panelDepth")
        .readOnlyField<&DrawCall::material>("material")
        .readOnlyField<&DrawCall::texture>("texture")
        .getter<&DrawCall::panelObject>("place");
}

void bindRenderer(const script::Module& module) {
    using Materials = std::vector<Handle<Material>>;
    module.bindClass<Renderer, Component>("Renderer")
        .members(rendererMembers())
        .property<Materials, &Renderer::sharedMaterials, &Renderer::sharedMaterials>("sharedMaterials")
        .getter<&Renderer::sharedMaterial>("sharedMaterial")
        // Reading "materials" or "material" makes copies for this renderer alone.
        .getter<&Renderer::materials>("materials")
        .accessors<[](Renderer& renderer) { return renderer.material(); },
                   [](Renderer& renderer, Handle<Material> material) { renderer.material(material); }>(
            "material")
        .getter<&Renderer::bounds>("bounds");
}

void bindMeshRenderer(const script::Module& module) {
    module.bindClass<MeshRenderer, Renderer>("MeshRenderer");
}

}  // namespace engine
