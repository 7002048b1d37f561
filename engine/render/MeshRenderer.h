#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/OwnCopy.h"
#include "engine/render/Renderer.h"

#include <vector>

namespace engine {

/// Holds the mesh that the MeshRenderer of the same object draws.
class MeshHolder final : public Component {
public:
    /// Shared by all copies of a template.
    const Handle<Mesh>& sharedMesh() const { return shown.shared(); }
    void sharedMesh(const Handle<Mesh>& mesh) { shown = mesh; }
    /// A copy for this object alone, made by the first call; an empty mesh if there was none.
    Mesh& mesh();
    /// For a copy of the object: a copy of the mesh if it belongs to this object alone, else the shared one.
    Handle<Mesh> meshForCopy() const { return shown.forCopiedObject(); }

private:
    OwnCopy<Mesh> shown;
};

/// Draws the mesh of its object's MeshHolder.
class MeshRenderer final : public Renderer {
public:
    Kind rendererKind() const override { return Kind::mesh; }
    Bounds bounds() const override;

private:
    void draw(DrawList& list) override;
};

/// Draws a mesh that bones bend. These are ordinary transforms: animations move them, and any code may turn
/// them after that.
class SkinnedMeshRenderer final : public Renderer {
public:
    Handle<Mesh> mesh;
    /// In the order of the mesh's `inverseBindPoses`. If one was destroyed, its part of the mesh stays at
    /// rest.
    std::vector<Handle<Transform>> bones;

    /// Makes a mesh in the present pose, in the space of the object. The caller destroys it.
    Mesh& bake() const;

    Kind rendererKind() const override { return Kind::skinnedMesh; }
    Bounds bounds() const override;

private:
    void draw(DrawList& list) override;
    /// For each bone, from the mesh's space into the world.
    std::vector<Matrix> pose() const;
    Bounds boundsOf(const std::vector<Matrix>& pose) const;
};

}  // namespace engine
