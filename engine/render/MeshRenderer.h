#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/OwnCopy.h"
#include "engine/render/Renderer.h"

#include <vector>

namespace engine {

/// Holds the mesh that the MeshRenderer of the same object draws.
class MeshHolder final : public Component {
public:
    const Handle<Mesh>& sharedMesh() const { return ownMesh.shared(); }
    void sharedMesh(const Handle<Mesh>& mesh) { ownMesh = mesh; }
    /// A copy of the mesh for this object alone, made by the first call. Without a mesh, the copy is empty.
    Mesh& mesh();
    Handle<Mesh> meshForObjectCopy() const { return ownMesh.assetForObjectCopy(); }

private:
    OwnCopy<Mesh> ownMesh;
};

class MeshRenderer final : public Renderer {
public:
    Kind rendererKind() const override { return Kind::mesh; }
    Bounds bounds() const override;

private:
    void draw(DrawList& list) override;
};

/// Draws a mesh that is deformed by bones. The bones are ordinary transforms: animations move them, and other
/// code may turn them after that.
class SkinnedMeshRenderer final : public Renderer {
public:
    Handle<Mesh> mesh;
    /// The bones in the order of the mesh's `inverseBindPoses`. If a bone was destroyed, its part of the mesh
    /// stays in the rest pose.
    std::vector<Handle<Transform>> bones;

    /// Creates a new mesh with the shape that the bones give it now, in the space of the object. The caller
    /// has to destroy the new mesh.
    Mesh& bake() const;

    Kind rendererKind() const override { return Kind::skinnedMesh; }
    Bounds bounds() const override;

private:
    void draw(DrawList& list) override;
    /// For each bone, the matrix from the mesh's space to the world.
    std::vector<Matrix> pose() const;
    Bounds boundsOf(const std::vector<Matrix>& boneMatrices) const;
};

}  // namespace engine
