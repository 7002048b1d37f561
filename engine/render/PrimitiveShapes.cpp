#include "engine/render/PrimitiveShapes.h"

#include "engine/physics/MeshCollider.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <cmath>
#include <memory>
#include <numbers>

namespace engine {
namespace {

struct Ready {
    Handle<Mesh> mesh;
    Handle<Material> material;
    std::shared_ptr<const CollisionMesh> collision;
};

/// An upright prism with this number of sides. It is turned by half a side, so that the sides of a cube are
/// parallel to the axes.
Mesh::Shape makePrism(int sides, float radius, float height) {
    Mesh::Shape shape;
    const float turn = 2 * std::numbers::pi_v<float> / static_cast<float>(sides);
    const auto add = [&](float side, float up, const Vector2& uv) {
        const float angle = (side + 0.5f) * turn;
        shape.vertices.push_back(
            {{radius * std::cos(angle), (up - 0.5f) * height, radius * std::sin(angle)}, uv, {}});
    };
    for (int i = 0; i < sides; ++i) {
        const auto side = static_cast<float>(i);
        add(side, 0, {0, 0});
        add(side, 1, {0, 1});
        add(side + 1, 1, {1, 1});
        add(side + 1, 0, {1, 0});
        shape.addQuadTriangles();
        // Each side also has one triangle in the bottom face and one in the top face.
        for (const float up : {0.0f, 1.0f}) {
            const auto first = static_cast<std::uint32_t>(shape.vertices.size());
            shape.triangles.insert(shape.triangles.end(), {first, first + 1, first + 2});
            shape.vertices.push_back({{0, (up - 0.5f) * height, 0}, {0.5f, 0.5f}, {}});
            add(side + up, up, {0, 0});
            add(side + 1 - up, up, {1, 0});
        }
    }
    return shape;
}

Ready make(PrimitiveShape shape) {
    Mesh::Shape drawn;
    if (shape == PrimitiveShape::cube) {
        drawn = makePrism(4, std::numbers::sqrt2_v<float> / 2, 1);
    } else if (shape == PrimitiveShape::cylinder) {
        drawn = makePrism(24, 0.5f, 2);
    } else if (shape == PrimitiveShape::plane) {
        drawn.addRectangle({-5, -5, 10, 10}, {0, 0, 1, 1});
        for (Mesh::Vertex& vertex : drawn.vertices)
            vertex.position = {vertex.position.x, 0, vertex.position.y};
    } else {
        drawn.addRectangle({-0.5f, -0.5f, 1, 1}, {0, 0, 1, 1});
    }
    CollisionMesh::IndexedTriangles corners;
    for (const Mesh::Vertex& vertex : drawn.vertices) corners.points.push_back(vertex.position);
    corners.triangles.assign(drawn.triangles.begin(), drawn.triangles.end());
    return {Mesh::make(drawn), Material::make("Model/Unlit"), std::make_shared<CollisionMesh>(corners)};
}

}  // namespace

SceneObject& makePrimitiveObject(PrimitiveShape shape, std::string name, Handle<SceneObject> parent) {
    static std::array<Ready, 4>& all = *new std::array<Ready, 4>;
    Ready& ready = all.at(static_cast<std::size_t>(shape));
    if (!ready.mesh || !ready.material) ready = make(shape);

    SceneObject& object = SceneObject::make(std::move(name), parent);
    object.add<MeshHolder>().sharedMesh(ready.mesh);
    object.add<MeshRenderer>().material(ready.material);
    object.add<MeshCollider>().mesh(ready.collision);
    return object;
}

}  // namespace engine
