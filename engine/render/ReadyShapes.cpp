#include "engine/render/ReadyShapes.h"

#include "engine/physics/MeshCollider.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <memory>

namespace engine {
namespace {

struct Ready {
    Handle<Mesh> mesh;
    Handle<Material> material;
    std::shared_ptr<const CollisionMesh> collision;
};

Ready make(ReadyShape shape) {
    Mesh::Shape drawn;
    if (shape == ReadyShape::plane) {
        drawn.addRectangle({-5, -5, 10, 10}, {0, 0, 1, 1});
        for (Mesh::Vertex& vertex : drawn.vertices)
            vertex.position = {vertex.position.x, 0, vertex.position.y};
    } else {
        drawn.addRectangle({-0.5f, -0.5f, 1, 1}, {0, 0, 1, 1});
    }
    CollisionMesh::Corners corners;
    for (const Mesh::Vertex& vertex : drawn.vertices) corners.points.push_back(vertex.position);
    corners.triangles.assign(drawn.triangles.begin(), drawn.triangles.end());
    return {Mesh::make(drawn), Material::make("Model/Unlit"), std::make_shared<CollisionMesh>(corners)};
}

}  // namespace

SceneObject& makeObject(ReadyShape shape, std::string name, Handle<SceneObject> parent) {
    static std::array<Ready, 2>& all = *new std::array<Ready, 2>;
    Ready& ready = all.at(static_cast<std::size_t>(shape));
    if (!ready.mesh || !ready.material) ready = make(shape);

    SceneObject& object = SceneObject::make(std::move(name), parent);
    object.add<MeshHolder>().sharedMesh(ready.mesh);
    object.add<MeshRenderer>().material(ready.material);
    object.add<MeshCollider>().mesh(ready.collision);
    return object;
}

}  // namespace engine
