#include "engine/render/gl/GlMesh.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace engine {
namespace {

/// A triangle with an index that no vertex has becomes a point, which is invisible.
std::vector<std::uint32_t> checkedTriangles(const Mesh::Shape& shape) {
    std::vector<std::uint32_t> checked = shape.triangles;
    for (auto corner = checked.begin(); corner != checked.end();) {
        const auto next = corner + std::min<std::ptrdiff_t>(3, checked.end() - corner);
        if (*std::max_element(corner, next) >= shape.vertices.size()) std::fill(corner, next, 0);
        corner = next;
    }
    return checked;
}

void describeVertexAttribute(GLuint location, GLint componentCount, GLenum type, std::size_t stride,
                             std::size_t offset) {
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, componentCount, type, type == GL_UNSIGNED_BYTE,
                          static_cast<GLsizei>(stride), reinterpret_cast<void*>(offset));
}

template <class T>
void fillBuffer(GLenum target, GLuint buffer, const std::vector<T>& values) {
    glBindBuffer(target, buffer);
    glBufferData(target, static_cast<GLsizeiptr>(values.size() * sizeof(T)), values.data(), GL_DYNAMIC_DRAW);
}

}  // namespace

GlMesh::GlMesh() {
    glGenVertexArrays(1, &vertexArray);
    glGenBuffers(buffers.size(), buffers.data());
    glBindVertexArray(vertexArray);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    using Vertex = Mesh::Vertex;
    describeVertexAttribute(0, 3, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, position));
    describeVertexAttribute(1, 2, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, uv));
    describeVertexAttribute(2, 4, GL_UNSIGNED_BYTE, sizeof(Vertex), offsetof(Vertex, colour));
    describeVertexAttribute(6, 2, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, uv));
}

GlMesh::~GlMesh() {
    if (!isUsable()) return;
    glDeleteVertexArrays(1, &vertexArray);
    glDeleteBuffers(buffers.size(), buffers.data());
}

void GlMesh::upload(const Mesh::Shape& shape) {
    fillBuffer(GL_ARRAY_BUFFER, buffers[0], shape.vertices);
    fillBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1], checkedTriangles(shape));
    if (!shape.lightingData.empty()) {
        using VertexLightingData = Mesh::VertexLightingData;
        auto lightingData = shape.lightingData;
        lightingData.resize(shape.vertices.size());
        fillBuffer(GL_ARRAY_BUFFER, buffers[3], lightingData);
        describeVertexAttribute(5, 3, GL_FLOAT, sizeof(VertexLightingData),
                                offsetof(VertexLightingData, normal));
        describeVertexAttribute(6, 2, GL_FLOAT, sizeof(VertexLightingData),
                                offsetof(VertexLightingData, lightmapUv));
    }
    if (shape.inverseBindPoses.empty()) return;
    using BoneWeights = Mesh::BoneWeights;
    auto weights = shape.weights;
    weights.resize(shape.vertices.size());
    for (BoneWeights& weight : weights)
        for (std::uint8_t& bone : weight.bones)
            if (bone >= shape.inverseBindPoses.size()) bone = 0;
    fillBuffer(GL_ARRAY_BUFFER, buffers[2], weights);
    glEnableVertexAttribArray(3);
    glVertexAttribIPointer(3, 4, GL_UNSIGNED_BYTE, sizeof(BoneWeights),
                           reinterpret_cast<void*>(offsetof(BoneWeights, bones)));
    describeVertexAttribute(4, 4, GL_FLOAT, sizeof(BoneWeights), offsetof(BoneWeights, shares));
}

}  // namespace engine
