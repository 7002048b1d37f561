#include "engine/render/DrawList.h"

#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Layers.h"

#include <glm/matrix.hpp>

#include <algorithm>
#include <cmath>
#include <tuple>
#include <unordered_map>
#include <utility>

namespace engine {
namespace {

/// Whether there was to be a picture, but it was destroyed or is none. Without it, one would see a white
/// rectangle.
bool isMissing(const Handle<Texture>& texture) {
    return texture ? texture->width() == 0 : texture != Handle<Texture>();
}

bool canDraw(const Handle<Material>& material) {
    return material && material->shader() && !isMissing(material->mainTexture());
}

}  // namespace

DrawList::DrawList(const Camera& camera, const Camera& base)
    : camera(camera),
      view(camera.view()),
      worldToView(camera.projection(base.pixels()) * view),
      isOrthographic(camera.isOrthographic) {
    const auto layers = static_cast<std::uint32_t>(camera.layers);
    for (Renderer* renderer : Renderer::live)
        if (layers & layer::bit(renderer->object().layer())) renderer->draw(*this);
    for (const DrawCall* call : DrawCall::all)
        if (call->object && call->object->isLive() && layers & layer::bit(call->object->layer())) add(*call);
    sort();
}

/// Solid things by material, since turning to another one costs more than drawing a small mesh. The material
/// of the nearest thing comes first and of each the nearest thing, so that little is drawn that others hide.
void DrawList::sort() {
    std::unordered_map<const Material*, std::int64_t> nearest;
    for (const Item& item : found)
        if (item.isSolid) {
            std::int64_t& distance = nearest.emplace(item.material, item.distance).first->second;
            distance = std::min(distance, item.distance);
        }
    order.reserve(found.size());
    for (Item& item : found) {
        if (item.isSolid) item.nearest = nearest[item.material];
        order.push_back(&item);
    }
    const auto key = [](const Item* item) {
        return std::tuple(item->sortingOrder, item->queue, item->call != nullptr, !item->isSolid,
                          item->nearest, item->isSolid ? item->material->serial : 0,
                          item->isSolid ? item->distance : -item->distance, item->panelDepth, item->number,
                          item->part);
    };
    std::ranges::sort(order, {}, key);
}

void DrawList::add(const Renderer& renderer, const Mesh& mesh, const Bounds& bounds, const Matrix& toWorld,
                   std::vector<Matrix> bones) {
    const Matrix toView = worldToView * toWorld;
    if (mesh.isEmpty() || !isVisible(bounds, toView)) return;
    const std::int64_t distance = distanceOf(transformPoint(toWorld, bounds.centre()));
    const bool isMirrored = glm::determinant(glm::mat3(bones.empty() ? toWorld : bones[0])) < 0;
    const int pose = bones.empty() ? -1 : static_cast<int>(bent.size());
    if (!bones.empty()) bent.push_back(std::move(bones));
    for (std::size_t i = 0; i < std::min(renderer.slots.size(), mesh.shape().parts.size() + 1); ++i) {
        const Handle<Material>& material = renderer.slots[i].shared();
        if (!canDraw(material)) continue;
        const Shader::Source& look = material->shader()->source();
        found.push_back({.renderer = &renderer,
                         .mesh = &mesh,
                         .part = i,
                         .material = material.get(),
                         .toWorld = toWorld,
                         .toView = toView,
                         .pose = pose,
                         .isMirrored = isMirrored,
                         .sortingOrder = renderer.sortingOrder,
                         .queue = material->queue(),
                         .distance = distance,
                         .isSolid = look.blend == Shader::Blend::none && look.testsDepth && look.writesDepth,
                         .number = renderer.arrival});
    }
}

void DrawList::add(const DrawCall& call) {
    const Transform& transform = call.object->transform();
    const Matrix toView = worldToView * transform.toWorld();
    if (call.mesh.isEmpty() || call.alpha <= 0 || isMissing(call.texture) ||
        !(call.texture ? call.material && call.material->shader() : canDraw(call.material)) ||
        !isVisible(call.mesh.bounds(), toView))
        return;
    found.push_back({.call = &call,
                     .mesh = &call.mesh,
                     .material = call.material.get(),
                     .texture = call.texture.get(),
                     .toWorld = transform.toWorld(),
                     .toView = toView,
                     .isMirrored = glm::determinant(glm::mat3(transform.toWorld())) < 0,
                     .sortingOrder = call.sortingOrder,
                     .queue = call.queue,
                     .panelDepth = call.panelDepth,
                     .distance = distanceOf(transform.position()),
                     .number = call.number});
}

/// Not when all corners lie beyond one side of what the camera sees.
bool DrawList::isVisible(const Bounds& bounds, const Matrix& toView) const {
    unsigned beyondAll = ~0u;
    for (int corner = 0; corner < 8; ++corner) {
        const Vector4 place = toView * Vector4(corner & 1 ? bounds.max.x : bounds.min.x,
                                               corner & 2 ? bounds.max.y : bounds.min.y,
                                               corner & 4 ? bounds.max.z : bounds.min.z, 1);
        unsigned beyond = 0;
        for (int side = 0; side < 3; ++side)
            beyond |= (place[side] > place.w) << side | (place[side] < -place.w) << (side + 3);
        beyondAll &= beyond;
    }
    return beyondAll == 0;
}

/// In steps so small that nobody sees them, and larger than the rounding among things that lie in one plane.
std::int64_t DrawList::distanceOf(const Vector3& point) const {
    const double distance = -(view * Vector4(point, 1)).z;
    return std::abs(distance) < 1e12 ? std::llround(distance * 1000) : 0;
}

}  // namespace engine
