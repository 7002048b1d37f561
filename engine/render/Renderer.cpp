#include "engine/render/Renderer.h"

#include <algorithm>
#include <utility>

namespace engine {

std::vector<Renderer*> Renderer::liveRenderers;

std::vector<Handle<Material>> Renderer::sharedMaterials() const {
    std::vector<Handle<Material>> slotMaterials;
    for (const auto& slot : materialSlots) slotMaterials.push_back(slot.shared());
    return slotMaterials;
}

void Renderer::sharedMaterials(std::vector<Handle<Material>> materials) {
    for (auto& slot : materialSlots) keepReplacedMaterial(std::move(slot));
    materialSlots.clear();
    for (const auto& material : materials) materialSlots.push_back(reuseReplacedMaterial(material));
}

std::vector<Handle<Material>> Renderer::materialsForObjectCopy() const {
    std::vector<Handle<Material>> slotMaterials;
    for (const auto& slot : materialSlots) slotMaterials.push_back(slot.assetForObjectCopy());
    return slotMaterials;
}

void Renderer::keepReplacedMaterial(OwnCopy<Material> slot) {
    if (!slot.isReferenceCounted()) return;
    // The number of copies is limited, because an actor may flash at each hit, which creates a new copy every
    // time. At the limit, the newest copy in the first half of the list is dropped. So the oldest copies
    // stay, and an actor can get his original materials back even after a hundred hits.
    constexpr std::size_t maxReplacedMaterials = 32;
    if (replacedMaterials.size() == maxReplacedMaterials) {
        const auto serialNumberOf = [](const OwnCopy<Material>& copy) {
            return copy.shared() ? copy.shared()->serial : ~std::uint64_t{0};
        };
        const auto first = replacedMaterials.begin();
        replacedMaterials.erase(
            std::ranges::max_element(first, first + maxReplacedMaterials / 2, {}, serialNumberOf));
    }
    replacedMaterials.push_back(std::move(slot));
}

OwnCopy<Material> Renderer::reuseReplacedMaterial(const Handle<Material>& material) {
    const auto existingCopy = std::ranges::find(replacedMaterials, material, &OwnCopy<Material>::shared);
    if (existingCopy == replacedMaterials.end()) return material;
    OwnCopy<Material> reusedCopy = std::move(*existingCopy);
    replacedMaterials.erase(existingCopy);
    return reusedCopy;
}

std::vector<Handle<Material>> Renderer::materials() {
    std::vector<Handle<Material>> slotMaterials;
    for (auto& slot : materialSlots) slotMaterials.push_back(slot.own());
    return slotMaterials;
}

Handle<Material> Renderer::sharedMaterial() const {
    return materialSlots.empty() ? nullptr : materialSlots[0].shared();
}

Handle<Material> Renderer::material() {
    return materialSlots.empty() ? nullptr : materialSlots[0].own();
}

void Renderer::material(Handle<Material> material) {
    if (materialSlots.empty()) materialSlots.resize(1);
    keepReplacedMaterial(std::move(materialSlots[0]));
    materialSlots[0] = reuseReplacedMaterial(material);
}

void Renderer::onEnabled() {
    static std::uint64_t activationCount = 0;
    activationNumber = ++activationCount;
    liveIndex = liveRenderers.size();
    liveRenderers.push_back(this);
}

void Renderer::onDisabled() {
    liveRenderers[liveIndex] = liveRenderers.back();
    liveRenderers[liveIndex]->liveIndex = liveIndex;
    liveRenderers.pop_back();
}

}  // namespace engine
