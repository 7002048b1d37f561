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

bool isOpaqueShader(const Shader::Source& source) {
    return source.blend == Shader::Blend::none && source.testsDepth && source.writesDepth;
}

}  // namespace

DrawList::DrawList(const Camera& camera, const Camera& base)
    : camera(camera),
      viewMatrix(camera.viewMatrix()),
      worldToClip(camera.projectionMatrix(base.pictureSize()) * viewMatrix),
      cullingMatrix(worldToClip),
      isOrthographic(camera.isOrthographic) {
    findFeaturePasses();
    const auto layers = static_cast<std::uint32_t>(camera.layers);
    for (Renderer* renderer : Renderer::liveRenderers)
        if (layers & layer::bit(renderer->object().layer())) renderer->draw(*this);
    for (const DrawCall* drawCall : DrawCall::allDrawCalls)
        if (drawCall->object && drawCall->object->isLive() && layers & layer::bit(drawCall->object->layer()))
            add(*drawCall);
    for (const QueuedMesh& queuedMesh : queuedMeshes())
        if (layers & layer::bit(queuedMesh.layer)) add(queuedMesh);
    sort();
}

DrawList::DrawList(const DrawList& litView, const Vector3& shadowVector, const Matrix& cullingMatrix,
                   const Matrix& worldToShadowMap)
    : camera(litView.camera),
      viewMatrix(litView.viewMatrix),
      worldToClip(worldToShadowMap),
      cullingMatrix(cullingMatrix),
      litView(&litView),
      shadowVector(shadowVector),
      isOrthographic(true) {
    const auto layers = static_cast<std::uint32_t>(camera.layers);
    for (Renderer* renderer : Renderer::liveRenderers)
        if (renderer->castsShadows && layers & layer::bit(renderer->object().layer()) &&
            renderer->rendererKind() != Renderer::Kind::particles)
            renderer->draw(*this);
    drawOrder.reserve(unsortedItems.size());
    for (const Item& item : unsortedItems) drawOrder.push_back(&item);
}

DrawList::DrawList(const Camera& camera, const Renderer& mirror, std::uint32_t layers,
                   const Matrix& viewMatrix, const Matrix& projection)
    : camera(camera),
      viewMatrix(viewMatrix),
      worldToClip(projection * viewMatrix),
      cullingMatrix(worldToClip),
      isOrthographic(camera.isOrthographic),
      isForMirror(true) {
    for (Renderer* renderer : Renderer::liveRenderers)
        if (renderer != &mirror && layers & layer::bit(renderer->object().layer())) renderer->draw(*this);
    sort();
}

void DrawList::findFeaturePasses() {
    for (const RendererFeature& feature : RendererFeatures::getInstance().features) {
        if (!feature.isActive || !canDraw(feature.overrideMaterial)) continue;
        Matrix groundProjection(1);
        if (feature.projectsOntoGround) {
            const Light* const sun =
                Light::brightestDirectional(static_cast<std::uint32_t>(camera.layers), false);
            Vector3 lightDirection = sun ? sun->transform().forward() : -axis::up;
            lightDirection /= std::min(lightDirection.y, -0.2f);  // a low sun would make endless shadows
            const float height = feature.overrideMaterial->number("_GroundHeight");
            groundProjection[1] = {-lightDirection.x, 0, -lightDirection.z, 0};
            groundProjection[3] = {lightDirection.x * height, height, lightDirection.z * height, 1};
        }
        featurePasses.push_back({feature.overrideMaterial.get(), feature.layers, feature.drawsOpaqueModels,
                                 worldToClip * groundProjection});
    }
}

/// Sorts opaque models by material, because changing the material costs more than drawing a small mesh. The
/// material with the nearest model comes first, and within a material the nearest model. So fewer pixels are
/// drawn and then covered by a nearer model.
void DrawList::sort() {
    std::unordered_map<const Material*, std::int64_t> materialDistances;
    for (const Item& item : unsortedItems)
        if (item.isOpaque) {
            std::int64_t& distance = materialDistances.emplace(item.material, item.distance).first->second;
            distance = std::min(distance, item.distance);
        }
    drawOrder.reserve(unsortedItems.size());
    for (Item& item : unsortedItems) {
        if (item.isOpaque) item.materialDistance = materialDistances[item.material];
        drawOrder.push_back(&item);
    }
    const auto key = [](const Item* item) {
        return std::tuple(item->sortingOrder, item->queue, item->drawCall != nullptr, !item->isOpaque,
                          item->materialDistance, item->isOpaque ? item->material->serial : 0,
                          item->isOpaque ? item->distance : -item->distance, item->panelDepth,
                          item->tieBreaker, item->partIndex);
    };
    std::ranges::sort(drawOrder, {}, key);
}

void DrawList::add(const Renderer& renderer, const Mesh& mesh, const Bounds& bounds, const Matrix& toWorld,
                   std::vector<Matrix> boneMatrices) {
    // A renderer that was destroyed in this frame is still in Renderer::liveRenderers, but its bones are
    // gone.
    if (renderer.isDestroyed()) return;
    const Matrix toClipSpace = worldToClip * toWorld;
    if (mesh.isEmpty() || !isVisible(bounds, litView ? cullingMatrix * toWorld : toClipSpace)) return;
    if (litView &&
        !isVisible(bounds, litView->worldToClip * toWorld, litView->worldToClip * Vector4(shadowVector, 0)))
        return;
    const Vector3 centre = transformPoint(toWorld, bounds.centre());
    const std::int64_t distance = sortingDistanceOf(centre);
    const float radius = glm::length(transformVector(toWorld, bounds.size())) / 2;
    const bool isMirrored =
        (glm::determinant(glm::mat3(boneMatrices.empty() ? toWorld : boneMatrices[0])) < 0) != isForMirror;
    const int poseIndex = boneMatrices.empty() ? -1 : static_cast<int>(ownPoses.size());
    if (!boneMatrices.empty()) ownPoses.push_back(std::move(boneMatrices));
    for (std::size_t i = 0; i < std::min(renderer.materialSlots.size(), mesh.shape().partStarts.size() + 1);
         ++i) {
        const Handle<Material>& material = renderer.materialSlots[i].shared();
        if (!canDraw(material)) continue;
        const Shader::Source& shaderSource = material->shader()->source();
        const bool isOpaque = isOpaqueShader(shaderSource);
        if (litView && !isOpaque) continue;
        unsortedItems.push_back({.renderer = &renderer,
                                 .mesh = &mesh,
                                 .partIndex = i,
                                 .material = material.get(),
                                 .toWorld = toWorld,
                                 .toClipSpace = toClipSpace,
                                 .poseIndex = poseIndex,
                                 .isMirrored = isMirrored,
                                 .centre = centre,
                                 .radius = radius,
                                 .layer = renderer.object().layer(),
                                 .sortingOrder = renderer.sortingOrder,
                                 .queue = material->queue(),
                                 .distance = distance,
                                 .isOpaque = isOpaque,
                                 .tieBreaker = renderer.activationNumber});
        for (const FeaturePass& featurePass : featurePasses) {
            if (featurePass.drawsOpaqueModels != isOpaque ||
                !(featurePass.layers & layer::bit(renderer.object().layer())))
                continue;
            Item featureItem = unsortedItems.back();
            featureItem.material = featurePass.material;
            featureItem.toClipSpace = featurePass.toClipSpace * toWorld;
            featureItem.queue = featurePass.material->queue();
            featureItem.isOpaque = false;
            unsortedItems.push_back(featureItem);
        }
    }
}

void DrawList::add(const DrawCall& drawCall) {
    const Transform& transform = drawCall.object->transform();
    const Matrix toClipSpace = worldToClip * transform.localToWorldMatrix();
    if (drawCall.mesh.isEmpty() || drawCall.alpha <= 0 || isMissing(drawCall.texture) ||
        !(drawCall.texture ? drawCall.material && drawCall.material->shader() : canDraw(drawCall.material)) ||
        !isVisible(drawCall.mesh.bounds(), toClipSpace))
        return;
    unsortedItems.push_back({.drawCall = &drawCall,
                             .mesh = &drawCall.mesh,
                             .material = drawCall.material.get(),
                             .texture = drawCall.texture.get(),
                             .toWorld = transform.localToWorldMatrix(),
                             .toClipSpace = toClipSpace,
                             .isMirrored = glm::determinant(glm::mat3(transform.localToWorldMatrix())) < 0,
                             .sortingOrder = drawCall.sortingOrder,
                             .queue = drawCall.queue,
                             .panelDepth = drawCall.panelDepth,
                             .distance = sortingDistanceOf(transform.position()),
                             .tieBreaker = drawCall.creationNumber});
}

void DrawList::add(const QueuedMesh& queuedMesh) {
    const Matrix toClipSpace = worldToClip * queuedMesh.toWorld;
    if (!queuedMesh.mesh || queuedMesh.mesh->isEmpty() || !canDraw(queuedMesh.material) ||
        !isVisible(queuedMesh.mesh->bounds(), toClipSpace))
        return;
    const Vector3 centre = transformPoint(queuedMesh.toWorld, queuedMesh.mesh->bounds().centre());
    for (std::size_t partIndex = 0; partIndex <= queuedMesh.mesh->shape().partStarts.size(); ++partIndex)
        unsortedItems.push_back({.mesh = queuedMesh.mesh.get(),
                                 .partIndex = partIndex,
                                 .material = queuedMesh.material.get(),
                                 .toWorld = queuedMesh.toWorld,
                                 .toClipSpace = toClipSpace,
                                 .isMirrored = glm::determinant(glm::mat3(queuedMesh.toWorld)) < 0,
                                 .centre = centre,
                                 .layer = queuedMesh.layer,
                                 .queue = queuedMesh.material->queue(),
                                 .distance = sortingDistanceOf(centre),
                                 .isOpaque = isOpaqueShader(queuedMesh.material->shader()->source())});
}

bool DrawList::isVisible(const Bounds& bounds, const Matrix& toClipSpace, const Vector4& shadowVector) {
    unsigned sidesWithAllCornersOutside = ~0u;
    const auto checkCorner = [&sidesWithAllCornersOutside](const Vector4& clipSpaceCorner) {
        unsigned sidesWithCornerOutside = 0;
        for (int side = 0; side < 3; ++side)
            sidesWithCornerOutside |= (clipSpaceCorner[side] > clipSpaceCorner.w) << side |
                                      (clipSpaceCorner[side] < -clipSpaceCorner.w) << (side + 3);
        sidesWithAllCornersOutside &= sidesWithCornerOutside;
    };
    for (int corner = 0; corner < 8; ++corner) {
        const Vector4 clipSpaceCorner = toClipSpace * Vector4(corner & 1 ? bounds.max.x : bounds.min.x,
                                                              corner & 2 ? bounds.max.y : bounds.min.y,
                                                              corner & 4 ? bounds.max.z : bounds.min.z, 1);
        checkCorner(clipSpaceCorner);
        if (shadowVector != Vector4(0)) checkCorner(clipSpaceCorner + shadowVector);
    }
    return sidesWithAllCornersOutside == 0;
}

/// The distance from the camera in steps of 0.001, so that rounding errors don't change the order of things
/// that lie in one plane.
std::int64_t DrawList::sortingDistanceOf(const Vector3& point) const {
    const double distance = -(viewMatrix * Vector4(point, 1)).z;
    return std::abs(distance) < 1e12 ? std::llround(distance * 1000) : 0;
}

}  // namespace engine
