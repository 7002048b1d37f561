#include "engine/render/MeshRenderer.h"
#include "engine/render/PrimitiveShapes.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

#include <numbers>
#include <tuple>

namespace engine {
namespace {

TEST(PrimitiveShapes, cubeAndCylinderAreClosedAndTheirTrianglesFaceOutward) {
    for (const auto& [shape, size, volume] :
         {std::tuple(PrimitiveShape::cube, Vector3(1, 1, 1), 1.0f),
          {PrimitiveShape::cylinder, Vector3(1, 2, 1), std::numbers::pi_v<float> / 2}}) {
        const Mesh& mesh = *makePrimitiveObject(shape, "shape").get<MeshHolder>()->sharedMesh();
        EXPECT_LT(glm::distance(mesh.bounds().size(), size), 0.02f);
        float measuredVolume = 0;
        const auto& triangles = mesh.shape().triangles;
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            const auto corner = [&](std::size_t n) {
                return mesh.shape().vertices[triangles[i + n]].position;
            };
            const float signedVolume = glm::dot(corner(0), glm::cross(corner(1), corner(2))) / 6;
            EXPECT_GT(signedVolume, 0) << "triangle " << i / 3 << " faces inward";
            measuredVolume += signedVolume;
        }
        EXPECT_NEAR(measuredVolume, volume, volume / 50);
    }
}

}  // namespace
}  // namespace engine
