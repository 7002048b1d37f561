#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/OwnCopy.h"
#include "engine/render/Renderer.h"

#include <vector>

namespace engine {

/// Gives the mesh renderer beside it its mesh.
class MeshHolder final : public Component {
public:
    /// The one that all copies of a template show.
    const Handle<Mesh>& sharedMesh() const { return shown.shared(); }
    void sharedMesh(const Handle<Mesh>& mesh) { shown = mesh; }
    /// To be changed here only: a copy, or an empty one when there is none, made when it is first asked for.
    Mesh& mesh();
    /// What a copy of its object begins with: it gets a mesh of its own, too.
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
    /// In the order in which the mesh counts them. One that is gone leaves its part where it rests.
    std::vector<Handle<Transform>> bones;

    /// A new mesh as it is bent now, in the space of its object, for the caller to destroy.
    Mesh& bake() const;

    Kind rendererKind() const override { return Kind::skinnedMesh; }
    Bounds bounds() const override;

private:
    void draw(DrawList& list) override;
    /// From the mesh's space into the world.
    std::vector<Matrix> pose() const;
    Bounds boundsOf(const std::vector<Matrix>& pose) const;
};

}  // namespace engine
