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
    for (auto& slot : slots) putAside(std::move(slot));
    slots.clear();
    for (const auto& material : materials) slots.push_back(takeBack(material));
}

std::vector<Handle<Material>> Renderer::materialsForCopy() const {
    std::vector<Handle<Material>> found;
    for (const auto& slot : slots) found.push_back(slot.forCopiedObject());
    return found;
}

void Renderer::putAside(OwnCopy<Material> slot) {
    if (!slot.isCounted()) return;
    // Limited, since a flash at each hit may make a new copy. The newest among the older half is dropped, so
    // that an actor gets his first look back even after a stealth with a hundred hits.
    constexpr std::size_t most = 32;
    if (putAsides.size() == most) {
        const auto number = [](const OwnCopy<Material>& copy) {
            return copy.shared() ? copy.shared()->serial : ~std::uint64_t{0};
        };
        const auto first = putAsides.begin();
        putAsides.erase(std::ranges::max_element(first, first + most / 2, {}, number));
    }
    putAsides.push_back(std::move(slot));
}

OwnCopy<Material> Renderer::takeBack(const Handle<Material>& material) {
    const auto own = std::ranges::find(putAsides, material, &OwnCopy<Material>::shared);
    if (own == putAsides.end()) return material;
    OwnCopy<Material> found = std::move(*own);
    putAsides.erase(own);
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
    putAside(std::move(slots[0]));
    slots[0] = takeBack(material);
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
