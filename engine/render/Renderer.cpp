#include "engine/render/Renderer.h"

namespace engine {

std::vector<Renderer*> Renderer::live;

std::vector<Handle<Material>> Renderer::sharedMaterials() const {
    std::vector<Handle<Material>> found;
    for (const auto& slot : slots) found.push_back(slot.shared());
    return found;
}

void Renderer::sharedMaterials(std::vector<Handle<Material>> materials) {
    slots = {materials.begin(), materials.end()};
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
    slots[0] = material;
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
