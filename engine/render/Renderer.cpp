#include "engine/render/Renderer.h"

#include <algorithm>
#include <utility>

namespace engine {

std::vector<Renderer*> Renderer::live;

std::vector<Handle<Material>> Renderer::sharedMaterials() const {
    std::vector<Handle<Material>> found;
    for (const auto& slot : slots) found.push_back(slot.shared());
    return found;
}

void Renderer::sharedMaterials(std::vector<Handle<Material>> materials) {
    for (auto& slot : slots) keepReplacedMaterial(std::move(slot));
    slots.clear();
    for (const auto& material : materials) slots.push_back(reuseReplacedMaterial(material));
}

std::vector<Handle<Material>> Renderer::materialsForObjectCopy() const {
    std::vector<Handle<Material>> found;
    for (const auto& slot : slots) found.push_back(slot.assetForObjectCopy());
    return found;
}

void Renderer::keepReplacedMaterial(OwnCopy<Material> slot) {
    if (!slot.isReferenceCounted()) return;
    // The number of copies is limited, because an actor may flash at each hit, which creates a new copy every
    // time. At the limit, the newest copy in the first half of the list is dropped. So the oldest copies
    // stay, and an actor can get his original materials back even after a hundred hits.
    constexpr std::size_t most = 32;
    if (replacedMaterials.size() == most) {
        const auto number = [](const OwnCopy<Material>& copy) {
            return copy.shared() ? copy.shared()->serial : ~std::uint64_t{0};
        };
        const auto first = replacedMaterials.begin();
        replacedMaterials.erase(std::ranges::max_element(first, first + most / 2, {}, number));
    }
    replacedMaterials.push_back(std::move(slot));
}

OwnCopy<Material> Renderer::reuseReplacedMaterial(const Handle<Material>& material) {
    const auto own = std::ranges::find(replacedMaterials, material, &OwnCopy<Material>::shared);
    if (own == replacedMaterials.end()) return material;
    OwnCopy<Material> found = std::move(*own);
    replacedMaterials.erase(own);
    return found;
}

std::vector<Handle<Material>> Renderer::materials() {
    std::vector<Handle<Material>> found;
    for (auto& slot : slots) found.push_back(slot.own());
    return found;
}

Handle<Material> Renderer::sharedMaterial() const {
    return slots.empty() ? nullptr : slots[0].shared();
}

Handle<Material> Renderer::material() {
    return slots.empty() ? nullptr : slots[0].own();
}

void Renderer::material(Handle<Material> material) {
    if (slots.empty()) slots.resize(1);
    keepReplacedMaterial(std::move(slots[0]));
    slots[0] = reuseReplacedMaterial(material);
}

void Renderer::onEnabled() {
    static std::uint64_t arrivals = 0;
    arrival = ++arrivals;
    place = live.size();
    live.push_back(this);
}

void Renderer::onDisabled() {
    live[place] = live.back();
    live[place]->place = place;
    live.pop_back();
}

}  // namespace engine
