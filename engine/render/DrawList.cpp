#include "engine/render/DrawList.h"

#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Layers.h"

#include <algorithm>
#include <cmath>
#include <tuple>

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

DrawList::DrawList(const Camera& camera)
    : camera(camera),
      view(camera.view()),
      worldToView(camera.projection() * view),
      isOrthographic(camera.isOrthographic) {
    const auto layers = static_cast<std::uint32_t>(camera.layers);
    for (Renderer* renderer : Renderer::live)
        if (layers & layer::bit(renderer->object().layer())) renderer->draw(*this);
    for (const DrawCall* call : DrawCall::all)
        if (call->object && call->object->isLive() && layers & layer::bit(call->object->layer())) add(*call);

    order.reserve(found.size());
    for (const Item& item : found) order.push_back(&item);
    const auto key = [](const Item* item) {
        return std::tuple(item->sortingOrder, item->queue, item->call != nullptr, item->look,
                          item->look == ~std::uint64_t{0} ? -item->distance : item->distance,
                          item->panelDepth, item->number, item->part);
    };
    std::ranges::sort(order, {}, key);
}

void DrawList::add(const Renderer& renderer, const Mesh& mesh, const Bounds& bounds, const Matrix& toWorld,
                   const std::vector<Matrix>& bones) {
    const Matrix toView = worldToView * toWorld;
    if (mesh.isEmpty() || !isVisible(bounds, toView)) return;
    const std::int64_t distance = distanceOf(transformPoint(toWorld, bounds.centre()));
    for (std::size_t i = 0; i < std::min(renderer.slots.size(), mesh.shape().parts.size() + 1); ++i) {
        const Handle<Material>& material = renderer.slots[i].shared();
        if (!canDraw(material)) continue;
        found.push_back({.renderer = &renderer,
                         .mesh = &mesh,
                         .part = i,
                         .material = material.get(),
                         .toWorld = toWorld,
                         .toView = toView,
                         .bones = bones,
                         .sortingOrder = renderer.sortingOrder,
                         .queue = material->queue(),
                         .distance = distance,
                         .look = material->shader()->source().blend == Shader::Blend::none &&
                                         material->shader()->source().writesDepth
                                     ? material->serial
                                     : ~std::uint64_t{0},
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
