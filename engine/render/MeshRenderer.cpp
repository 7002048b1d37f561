#include "engine/render/MeshRenderer.h"

#include "engine/render/DrawList.h"
#include "engine/scene/SceneObject.h"

#include <optional>
#include <utility>

namespace engine {

Mesh& MeshHolder::mesh() {
    if (!ownMesh.shared()) ownMesh = OwnCopy<Mesh>::adopt(Mesh::make());
    return *ownMesh.own();
}

Bounds MeshRenderer::bounds() const {
    const Handle<MeshHolder> holder = object().get<MeshHolder>();
    const Matrix& toWorld = transform().localToWorldMatrix();
    if (holder && holder->sharedMesh()) return holder->sharedMesh()->bounds().transformed(toWorld);
    return Bounds::around(transform().position(), {});
}

void MeshRenderer::draw(DrawList& list) {
    const Handle<MeshHolder> holder = object().get<MeshHolder>();
    if (!holder || !holder->sharedMesh()) return;
    const Mesh& mesh = *holder->sharedMesh();
    list.add(*this, mesh, mesh.bounds(), transform().localToWorldMatrix());
}

std::vector<Matrix> SkinnedMeshRenderer::pose() const {
    const std::vector<Matrix>& inverseBindPoses = mesh->shape().inverseBindPoses;
    std::vector<Matrix> boneMatrices(inverseBindPoses.size(), transform().localToWorldMatrix());
    for (std::size_t i = 0; i < std::min(inverseBindPoses.size(), bones.size()); ++i)
        if (bones[i]) boneMatrices[i] = bones[i]->localToWorldMatrix() * inverseBindPoses[i];
    return boneMatrices;
}

Mesh& SkinnedMeshRenderer::bake() const {
    if (!mesh) return Mesh::make();
    Mesh::Shape shape = mesh->shape();
    std::vector<Matrix> boneMatrices = pose();
    for (Matrix& bone : boneMatrices) bone = transform().worldToLocalMatrix() * bone;
    for (std::size_t i = 0; !boneMatrices.empty() && i < shape.vertices.size(); ++i) {
        const Mesh::BoneWeights weights = i < shape.weights.size() ? shape.weights[i] : Mesh::BoneWeights();
        Matrix skinningMatrix(0);
        for (std::size_t slot = 0; slot < weights.bones.size(); ++slot) {
            const std::size_t bone = weights.bones[slot] < boneMatrices.size() ? weights.bones[slot] : 0;
            skinningMatrix += boneMatrices[bone] * weights.shares[slot];
        }
        shape.vertices[i].position = transformPoint(skinningMatrix, shape.vertices[i].position);
        if (i < shape.lightingData.size())
            shape.lightingData[i].normal =
                normalized(transformVector(skinningMatrix, shape.lightingData[i].normal));
    }
    shape.weights.clear();
    shape.inverseBindPoses.clear();
    return Mesh::make(std::move(shape));
}

Bounds SkinnedMeshRenderer::boundsOf(const std::vector<Matrix>& boneMatrices) const {
    std::optional<Bounds> combinedBounds;
    for (std::size_t i = 0; i < boneMatrices.size(); ++i) {
        const std::optional<Bounds>& restBounds = mesh->boneBounds()[i];
        if (!restBounds) continue;
        const Bounds posedBounds = restBounds->transformed(boneMatrices[i]);
        if (combinedBounds)
            combinedBounds->grow(posedBounds);
        else
            combinedBounds = posedBounds;
    }
    return combinedBounds.value_or(mesh->bounds().transformed(transform().localToWorldMatrix()));
}

Bounds SkinnedMeshRenderer::bounds() const {
    return mesh ? boundsOf(pose()) : Bounds::around(transform().position(), {});
}

void SkinnedMeshRenderer::draw(DrawList& list) {
    if (!mesh) return;
    if (mesh->shape().inverseBindPoses.empty())
        return list.add(*this, *mesh, mesh->bounds(), transform().localToWorldMatrix());
    std::vector<Matrix> boneMatrices = pose();
    const Bounds bounds = boundsOf(boneMatrices);
    list.add(*this, *mesh, bounds, Matrix(1), std::move(boneMatrices));
}

}  // namespace engine
