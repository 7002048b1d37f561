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
    std::shared_ptr<const CollisionMesh> collisionMesh;
};

/// An upright prism with this number of sides. It is turned by half a side, so that the sides of a cube are
/// parallel to the axes.
Mesh::Shape makePrism(int sideCount, float radius, float height) {
    Mesh::Shape shape;
    const float anglePerSide = 2 * std::numbers::pi_v<float> / static_cast<float>(sideCount);
    const auto addVertex = [&](float side, float heightFraction, const Vector2& uv) {
        const float angle = (side + 0.5f) * anglePerSide;
        shape.vertices.push_back(
            {{radius * std::cos(angle), (heightFraction - 0.5f) * height, radius * std::sin(angle)}, uv, {}});
    };
    for (int i = 0; i < sideCount; ++i) {
        const auto side = static_cast<float>(i);
        addVertex(side, 0, {0, 0});
        addVertex(side, 1, {0, 1});
        addVertex(side + 1, 1, {1, 1});
        addVertex(side + 1, 0, {1, 0});
        shape.addQuadTriangles();
        // Each side also has one triangle in the bottom face and one in the top face.
        for (const float heightFraction : {0.0f, 1.0f}) {
            const auto first = static_cast<std::uint32_t>(shape.vertices.size());
            shape.triangles.insert(shape.triangles.end(), {first, first + 1, first + 2});
            shape.vertices.push_back({{0, (heightFraction - 0.5f) * height, 0}, {0.5f, 0.5f}, {}});
            addVertex(side + heightFraction, heightFraction, {0, 0});
            addVertex(side + 1 - heightFraction, heightFraction, {1, 0});
        }
    }
    return shape;
}

Ready makeAssets(PrimitiveShape shape) {
    Mesh::Shape meshShape;
    if (shape == PrimitiveShape::cube) {
        meshShape = makePrism(4, std::numbers::sqrt2_v<float> / 2, 1);
    } else if (shape == PrimitiveShape::cylinder) {
        meshShape = makePrism(24, 0.5f, 2);
    } else if (shape == PrimitiveShape::plane) {
        meshShape.addRectangle({-5, -5, 10, 10}, {0, 0, 1, 1});
        for (Mesh::Vertex& vertex : meshShape.vertices)
            vertex.position = {vertex.position.x, 0, vertex.position.y};
    } else {
        meshShape.addRectangle({-0.5f, -0.5f, 1, 1}, {0, 0, 1, 1});
    }
    CollisionMesh::IndexedTriangles collisionTriangles;
    for (const Mesh::Vertex& vertex : meshShape.vertices)
        collisionTriangles.points.push_back(vertex.position);
    collisionTriangles.triangles.assign(meshShape.triangles.begin(), meshShape.triangles.end());
    return {Mesh::make(meshShape), Material::make("Model/Unlit"),
            std::make_shared<CollisionMesh>(collisionTriangles)};
}

}  // namespace

SceneObject& makePrimitiveObject(PrimitiveShape shape, std::string name, Handle<SceneObject> parent) {
    static std::array<Ready, 4>& assetsByShape = *new std::array<Ready, 4>;
    Ready& assets = assetsByShape.at(static_cast<std::size_t>(shape));
    if (!assets.mesh || !assets.material) assets = makeAssets(shape);

    SceneObject& object = SceneObject::make(std::move(name), parent);
    object.add<MeshHolder>().sharedMesh(assets.mesh);
    object.add<MeshRenderer>().material(assets.material);
    object.add<MeshCollider>().mesh(assets.collisionMesh);
    return object;
}

}  // namespace engine
