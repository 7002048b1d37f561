#include "engine/render/DrawList.h"

#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/DrawMesh.h"
#include "engine/render/Renderer.h"
#include "engine/render/light/Light.h"
#include "engine/render/light/RendererFeatures.h"
#include "engine/scene/Layers.h"

#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

#include <algorithm>
#include <cmath>
#include <tuple>
#include <unordered_map>
#include <utility>

namespace engine {
namespace {

/// True for a texture that was destroyed or couldn't be read. It would show as a white rectangle.
bool isMissing(const Handle<Texture>& texture) {
    return texture ? texture->width() == 0 : texture != Handle<Texture>();
}

bool canDraw(const Handle<Material>& material) {
    return material && material->shader() && !isMissing(material->mainTexture());
}

bool hides(const Shader::Source& look) {
    return look.blend == Shader::Blend::none && look.testsDepth && look.writesDepth;
}

}  // namespace

DrawList::DrawList(const Camera& camera, const Camera& base)
    : camera(camera),
      view(camera.view()),
      worldToClip(camera.projection(base.pixels()) * view),
      fit(worldToClip),
      isOrthographic(camera.isOrthographic) {
    findFeaturePasses();
    const auto layers = static_cast<std::uint32_t>(camera.layers);
    for (Renderer* renderer : Renderer::live)
        if (layers & layer::bit(renderer->object().layer())) renderer->draw(*this);
    for (const DrawCall* call : DrawCall::all)
        if (call->object && call->object->isLive() && layers & layer::bit(call->object->layer())) add(*call);
    for (const QueuedMesh& given : queuedMeshes())
        if (layers & layer::bit(given.layer)) add(given);
    sort();
}

DrawList::DrawList(const DrawList& lit, const Vector3& ray, const Matrix& fit, const Matrix& worldToShadowMap)
    : camera(lit.camera),
      view(lit.view),
      worldToClip(worldToShadowMap),
      fit(fit),
      lit(&lit),
      ray(ray),
      isOrthographic(true) {
    const auto layers = static_cast<std::uint32_t>(camera.layers);
    for (Renderer* renderer : Renderer::live)
        if (renderer->castsShadows && layers & layer::bit(renderer->object().layer()) &&
            renderer->rendererKind() != Renderer::Kind::particles)
            renderer->draw(*this);
    order.reserve(found.size());
    for (const Item& item : found) order.push_back(&item);
}

DrawList::DrawList(const Camera& camera, const Renderer& mirror, std::uint32_t layers, const Matrix& view,
                   const Matrix& projection)
    : camera(camera),
      view(view),
      worldToClip(projection * view),
      fit(worldToClip),
      isOrthographic(camera.isOrthographic),
      isForMirror(true) {
    for (Renderer* renderer : Renderer::live)
        if (renderer != &mirror && layers & layer::bit(renderer->object().layer())) renderer->draw(*this);
    sort();
}

void DrawList::findFeaturePasses() {
    for (const RendererFeature& feature : RendererFeatures::getInstance().all) {
        if (!feature.isActive || !canDraw(feature.overrideMaterial)) continue;
        Matrix change(1);
        if (feature.projectsOntoGround) {
            const Light* const sun = Light::brightest(static_cast<std::uint32_t>(camera.layers), false);
            Vector3 ray = sun ? sun->transform().forward() : -axis::up;
            ray /= std::min(ray.y, -0.2f);  // a low sun would make endless shadows
            const float height = feature.overrideMaterial->number("_GroundHeight");
            change[1] = {-ray.x, 0, -ray.z, 0};
            change[3] = {ray.x * height, height, ray.z * height, 1};
        }
        featurePasses.push_back({feature.overrideMaterial.get(), feature.layers, feature.drawsOpaqueModels,
                                 worldToClip * change});
    }
}

/// Sorts opaque models by material, because changing the material costs more than drawing a small mesh. The
/// material with the nearest model comes first, and within a material the nearest model. So fewer pixels are
/// drawn and then covered by a nearer model.
void DrawList::sort() {
    std::unordered_map<const Material*, std::int64_t> nearest;
    for (const Item& item : found)
        if (item.isOpaque) {
            std::int64_t& distance = nearest.emplace(item.material, item.distance).first->second;
            distance = std::min(distance, item.distance);
        }
    order.reserve(found.size());
    for (Item& item : found) {
        if (item.isOpaque) item.nearest = nearest[item.material];
        order.push_back(&item);
    }
    const auto key = [](const Item* item) {
        return std::tuple(item->sortingOrder, item->queue, item->call != nullptr, !item->isOpaque,
                          item->nearest, item->isOpaque ? item->material->serial : 0,
                          item->isOpaque ? item->distance : -item->distance, item->panelDepth, item->number,
                          item->part);
    };
    std::ranges::sort(order, {}, key);
}

void DrawList::add(const Renderer& renderer, const Mesh& mesh, const Bounds& bounds, const Matrix& toWorld,
                   std::vector<Matrix> bones) {
    // A renderer that was destroyed in this frame is still in Renderer::live, but its bones are gone.
    if (renderer.isDestroyed()) return;
    const Matrix toView = worldToClip * toWorld;
    if (mesh.isEmpty() || !isVisible(bounds, lit ? fit * toWorld : toView)) return;
    if (lit && !isVisible(bounds, lit->worldToClip * toWorld, lit->worldToClip * Vector4(ray, 0))) return;
    const Vector3 centre = transformPoint(toWorld, bounds.centre());
    const std::int64_t distance = sortingDistanceOf(centre);
    const float radius = glm::length(transformVector(toWorld, bounds.size())) / 2;
    const bool isMirrored =
        (glm::determinant(glm::mat3(bones.empty() ? toWorld : bones[0])) < 0) != isForMirror;
    const int pose = bones.empty() ? -1 : static_cast<int>(ownPoses.size());
    if (!bones.empty()) ownPoses.push_back(std::move(bones));
    for (std::size_t i = 0; i < std::min(renderer.slots.size(), mesh.shape().parts.size() + 1); ++i) {
        const Handle<Material>& material = renderer.slots[i].shared();
        if (!canDraw(material)) continue;
        const Shader::Source& look = material->shader()->source();
        const bool isOpaque = hides(look);
        if (lit && !isOpaque) continue;
        found.push_back({.renderer = &renderer,
                         .mesh = &mesh,
                         .part = i,
                         .material = material.get(),
                         .toWorld = toWorld,
                         .toView = toView,
                         .pose = pose,
                         .isMirrored = isMirrored,
                         .centre = centre,
                         .radius = radius,
                         .layer = renderer.object().layer(),
                         .sortingOrder = renderer.sortingOrder,
                         .queue = material->queue(),
                         .distance = distance,
                         .isOpaque = isOpaque,
                         .number = renderer.arrival});
        for (const FeaturePass& featurePass : featurePasses) {
            if (featurePass.drawsOpaqueModels != isOpaque ||
                !(featurePass.layers & layer::bit(renderer.object().layer())))
                continue;
            Item again = found.back();
            again.material = featurePass.material;
            again.toView = featurePass.toView * toWorld;
            again.queue = featurePass.material->queue();
            again.isOpaque = false;
            found.push_back(again);
        }
    }
}

void DrawList::add(const DrawCall& call) {
    const Transform& transform = call.object->transform();
    const Matrix toView = worldToClip * transform.localToWorldMatrix();
    if (call.mesh.isEmpty() || call.alpha <= 0 || isMissing(call.texture) ||
        !(call.texture ? call.material && call.material->shader() : canDraw(call.material)) ||
        !isVisible(call.mesh.bounds(), toView))
        return;
    found.push_back({.call = &call,
                     .mesh = &call.mesh,
                     .material = call.material.get(),
                     .texture = call.texture.get(),
                     .toWorld = transform.localToWorldMatrix(),
                     .toView = toView,
                     .isMirrored = glm::determinant(glm::mat3(transform.localToWorldMatrix())) < 0,
                     .sortingOrder = call.sortingOrder,
                     .queue = call.queue,
                     .panelDepth = call.panelDepth,
                     .distance = sortingDistanceOf(transform.position()),
                     .number = call.number});
}

void DrawList::add(const QueuedMesh& given) {
    const Matrix toView = worldToClip * given.toWorld;
    if (!given.mesh || given.mesh->isEmpty() || !canDraw(given.material) ||
        !isVisible(given.mesh->bounds(), toView))
        return;
    const Vector3 centre = transformPoint(given.toWorld, given.mesh->bounds().centre());
    for (std::size_t part = 0; part <= given.mesh->shape().parts.size(); ++part)
        found.push_back({.mesh = given.mesh.get(),
                         .part = part,
                         .material = given.material.get(),
                         .toWorld = given.toWorld,
                         .toView = toView,
                         .isMirrored = glm::determinant(glm::mat3(given.toWorld)) < 0,
                         .centre = centre,
                         .layer = given.layer,
                         .queue = given.material->queue(),
                         .distance = sortingDistanceOf(centre),
                         .isOpaque = hides(given.material->shader()->source())});
}

bool DrawList::isVisible(const Bounds& bounds, const Matrix& toView, const Vector4& ray) {
    unsigned sidesWithAllCornersOutside = ~0u;
    const auto check = [&sidesWithAllCornersOutside](const Vector4& place) {
        unsigned beyond = 0;
        for (int side = 0; side < 3; ++side)
            beyond |= (place[side] > place.w) << side | (place[side] < -place.w) << (side + 3);
        sidesWithAllCornersOutside &= beyond;
    };
    for (int corner = 0; corner < 8; ++corner) {
        const Vector4 place = toView * Vector4(corner & 1 ? bounds.max.x : bounds.min.x,
                                               corner & 2 ? bounds.max.y : bounds.min.y,
                                               corner & 4 ? bounds.max.z : bounds.min.z, 1);
        check(place);
        if (ray != Vector4(0)) check(place + ray);
    }
    return sidesWithAllCornersOutside == 0;
}

/// The distance from the camera in steps of 0.001, so that rounding errors don't change the order of things
/// that lie in one plane.
std::int64_t DrawList::sortingDistanceOf(const Vector3& point) const {
    const double distance = -(view * Vector4(point, 1)).z;
    return std::abs(distance) < 1e12 ? std::llround(distance * 1000) : 0;
}

}  // namespace engine
