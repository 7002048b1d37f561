#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/gl/GlObject.h"

#include <GLES3/gl3.h>

#include <array>

namespace engine {

/// A mesh on the graphics device, ready to be drawn once it is bound.
struct GlMesh final : GlObject {
    GlMesh();
    ~GlMesh() override;

    /// Sends the shape to the device. `vertexArray` has to be bound.
    void upload(const Mesh::Shape& shape);

    GLuint vertexArray = 0;

private:
    /// One each for the vertices, triangles, weights and `lightingData` of a Mesh::Shape.
    std::array<GLuint, 4> buffers{};
};

}  // namespace engine
