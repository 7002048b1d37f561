#include "engine/core/Memory.h"
#include "engine/device/Window.h"
#include "engine/math/Rotation.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Quality.h"
#include "engine/render/light/Light.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

// The engine draws a town with its heroes, and beside it a plain loop draws the same triangles, sorted by
// material and with all matrices ready: that is as quick as the device can be.

namespace engine {
namespace {

constexpr int modelCount = 1200, materialCount = 20, heroCount = 200, visibleHeroes = 50, boneCount = 30;

/// A tower of boxes, `rings` on top of each other.
Mesh::Shape tower(int rings, float width, float height) {
    Mesh::Shape shape;
    constexpr int sides = 12;
    for (int ring = 0; ring <= rings; ++ring)
        for (int side = 0; side <= sides; ++side) {
            const float angle = 6.2831853f * static_cast<float>(side) / sides;
            const float up = static_cast<float>(ring) / static_cast<float>(rings);
            const float reach = width * (0.8f + 0.2f * std::sin(9 * up));
            shape.vertices.push_back({{reach * std::cos(angle), height * up, reach * std::sin(angle)},
                                      {static_cast<float>(side) / sides, up},
                                      {}});
        }
    for (int ring = 0; ring < rings; ++ring)
        for (int side = 0; side < sides; ++side) {
            const auto corner = static_cast<std::uint32_t>(ring * (sides + 1) + side);
            const std::uint32_t above = corner + sides + 1;
            shape.triangles.insert(shape.triangles.end(),
                                   {corner, above + 1, above, corner, corner + 1, above + 1});
        }
    return shape;
}

Mesh::Shape heroShape() {
    Mesh::Shape shape = tower(2 * boneCount, 0.3f, 1.8f);
    for (const Mesh::Vertex& vertex : shape.vertices) {
        const auto bone = static_cast<std::uint8_t>(
            std::min(static_cast<int>(vertex.position.y / 1.8f * boneCount), boneCount - 1));
        const auto next = static_cast<std::uint8_t>(std::min(bone + 1, boneCount - 1));
        shape.weights.push_back({{bone, next}, {0.5f, 0.5f}});
    }
    for (int i = 0; i < boneCount; ++i)
        shape.boneRests.push_back(inverse(placement({0, 1.8f * i / boneCount, 0}, {}, {1, 1, 1})));
    return shape;
}

/// The town lies in front of the camera, 150 of the heroes behind it.
class Town {
public:
    Town() {
        camera.transform().position({0, 12, -20});
        camera.transform().euler({20, 0, 0});
        for (int i = 0; i < materialCount; ++i) {
            Image image(128, 128);
            for (int pixel = 0; pixel < 128 * 128; ++pixel)
                image.pixel(pixel % 128, pixel / 128,
                            {static_cast<float>(i) / materialCount, static_cast<float>(pixel % 128) / 128,
                             static_cast<float>(pixel) / (128 * 128), 1});
            Material& material = Material::make("Model/Unlit");
            material.mainTexture(Texture::make(image));
            materials.emplace_back(material);
        }
        for (int i = 0; i < 10; ++i) meshes.emplace_back(Mesh::make(tower(4 + i, 0.4f, 1 + 0.1f * i)));
        for (int i = 0; i < modelCount; ++i) {
            SceneObject& house = SceneObject::make("house", root);
            house.transform().localPosition(
                {1.2f * static_cast<float>(i % 40 - 20), 0, 1.2f * static_cast<float>(i / 40)});
            house.add<MeshHolder>().sharedMesh(meshes[i % meshes.size()]);
            house.add<MeshRenderer>().sharedMaterials({materials[(i * 7) % materialCount]});
        }
        for (int i = 0; i < heroCount; ++i) addHero(i);
    }
    ~Town() {
        root.destroyNow();
        Asset::freeDestroyed();
    }

    /// As an animation does.
    void moveHeroes(float time) {
        for (const Handle<Transform>& hips : allHips)
            hips->localRotation(Rotation::fromEuler({0, time * 90, 0}));
    }

    SceneObject& root = SceneObject::make("town");
    Camera& camera = SceneObject::make("eye", root).add<Camera>();
    std::vector<Handle<Material>> materials;
    std::vector<Handle<Mesh>> meshes;
    Mesh& hero = Mesh::make(heroShape());

private:
    void addHero(int number) {
        SceneObject& object = SceneObject::make("hero", root);
        const bool isVisible = number < visibleHeroes;
        object.transform().localPosition({1.1f * static_cast<float>(number % 10 - 5), 0,
                                          isVisible ? -2 - 1.1f * static_cast<float>(number / 10) : -60});
        auto& model = object.add<SkinnedMeshRenderer>();
        model.mesh = hero;
        model.sharedMaterials({materials[number % 3]});
        Handle<SceneObject> above = object;
        for (int i = 0; i < boneCount; ++i) {
            above = SceneObject::make("bone", above);
            above->transform().localPosition({0, i == 0 ? 0 : 1.8f / boneCount, 0});
            model.bones.emplace_back(above->transform());
        }
        allHips.push_back(model.bones[0]);
    }

    std::vector<Handle<Transform>> allHips;
};

/// Everything that the camera of the town sees, drawn as plainly as can be.
class PlainLoop {
public:
    explicit PlainLoop(const Town& town) : program(link("")), bentProgram(link("#define BENT\n")) {
        const DrawList list(town.camera);
        for (const Handle<Material>& material : town.materials) {
            textures.push_back(textureOf(material->mainTexture()->image()));
            for (const DrawList::Item* item : list.items())
                if (item->material == material.get()) add(*item, list);
        }
        bones.resize(bones.size() +
                     blockSize / sizeof(Vector4));  // the last one is shown with a whole block, too
        glGenBuffers(1, &boneBuffer);
        makeTarget();
    }

    void draw() {
        glBindFramebuffer(GL_FRAMEBUFFER, target);
        glViewport(0, 0, width, height);
        glDisable(GL_BLEND);
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_LEQUAL);
        glDepthMask(GL_TRUE);
        glEnable(GL_CULL_FACE);
        glCullFace(GL_BACK);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glBindBuffer(GL_UNIFORM_BUFFER, boneBuffer);
        glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(bones.size() * sizeof(Vector4)), bones.data(),
                     GL_STREAM_DRAW);
        glActiveTexture(GL_TEXTURE0);
        glBindSampler(0, 0);
        const Thing* last = nullptr;
        for (const Thing& thing : things) {
            const Program& used = thing.bones < 0 ? program : bentProgram;
            if (!last || last->texture != thing.texture) glBindTexture(GL_TEXTURE_2D, thing.texture);
            if (!last || (last->bones < 0) != (thing.bones < 0)) glUseProgram(used.id);
            if (thing.bones >= 0) glBindBufferRange(GL_UNIFORM_BUFFER, 0, boneBuffer, thing.bones, blockSize);
            glUniformMatrix4fv(used.toView, 1, GL_FALSE, glm::value_ptr(thing.toView));
            glBindVertexArray(thing.arrays);
            glDrawElements(GL_TRIANGLES, thing.count, GL_UNSIGNED_INT, nullptr);
            last = &thing;
        }
        glFinish();
    }

    static constexpr int width = 640, height = 360;

private:
    static constexpr GLsizeiptr blockSize = 3 * 256 * sizeof(Vector4);
    struct Program {
        GLuint id;
        GLint toView;
    };
    struct Thing {
        GLuint texture;
        GLuint arrays;
        GLsizei count;
        GLintptr bones;
        Matrix toView;
    };

    static Program link(const std::string& define) {
        const std::string start = "#version 300 es\nprecision highp float;\nprecision highp int;\n" + define;
        const GLuint id = glCreateProgram();
        for (const auto& [kind, text] : {std::pair(GL_VERTEX_SHADER, R"(
                layout(location = 0) in vec3 position;
                layout(location = 1) in vec2 vertexUv;
                uniform mat4 toView;
                out vec2 uv;
                #ifdef BENT
                layout(location = 3) in uvec4 bones;
                layout(location = 4) in vec4 shares;
                layout(std140) uniform Bones { vec4 rows[3 * 256]; };
                vec4 row(uint number) {
                    return rows[bones.x * 3u + number] * shares.x + rows[bones.y * 3u + number] * shares.y +
                           rows[bones.z * 3u + number] * shares.z + rows[bones.w * 3u + number] * shares.w;
                }
                #endif
                void main() {
                    vec4 place = vec4(position, 1.0);
                    #ifdef BENT
                    place = vec4(dot(row(0u), place), dot(row(1u), place), dot(row(2u), place), 1.0);
                    #endif
                    uv = vertexUv;
                    gl_Position = toView * place;
                })"),
                                         std::pair(GL_FRAGMENT_SHADER, R"(
                in vec2 uv;
                uniform sampler2D picture;
                out vec4 pixel;
                void main() { pixel = texture(picture, uv); })")}) {
            const GLuint stage = glCreateShader(static_cast<GLenum>(kind));
            const std::string whole = start + text;
            const char* const begin = whole.c_str();
            glShaderSource(stage, 1, &begin, nullptr);
            glCompileShader(stage);
            glAttachShader(id, stage);
        }
        glLinkProgram(id);
        return {id, glGetUniformLocation(id, "toView")};
    }

    static GLuint textureOf(const Image& image) {
        GLuint texture = 0;
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, image.width(), image.height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     image.data().data());
        glGenerateMipmap(GL_TEXTURE_2D);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
        return texture;
    }

    void makeTarget() {
        std::array<GLuint, 2> buffers{};
        glGenFramebuffers(1, &target);
        glGenRenderbuffers(2, buffers.data());
        glBindFramebuffer(GL_FRAMEBUFFER, target);
        for (const auto& [buffer, format, place] :
             {std::tuple(buffers[0], GL_RGBA8, GL_COLOR_ATTACHMENT0),
              std::tuple(buffers[1], GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT)}) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffer);
            glRenderbufferStorage(GL_RENDERBUFFER, static_cast<GLenum>(format), width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, static_cast<GLenum>(place), GL_RENDERBUFFER, buffer);
        }
    }

    void add(const DrawList::Item& item, const DrawList& list) {
        Thing thing{.texture = textures.back(),
                    .arrays = arraysOf(*item.mesh),
                    .count = static_cast<GLsizei>(item.mesh->shape().triangles.size()),
                    .bones = -1,
                    .toView = item.toView};
        if (item.pose >= 0) {
            bones.resize((bones.size() + 15) / 16 * 16);
            thing.bones = static_cast<GLintptr>(bones.size() * sizeof(Vector4));
            for (const Matrix& bone : list.poses()[static_cast<std::size_t>(item.pose)])
                for (int row = 0; row < 3; ++row)
                    bones.push_back({bone[0][row], bone[1][row], bone[2][row], bone[3][row]});
        }
        things.push_back(thing);
    }

    GLuint arraysOf(const Mesh& mesh) {
        GLuint& arrays = meshes[&mesh];
        if (arrays) return arrays;
        const auto fill = [](GLenum kind, const auto& values) {
            GLuint buffer = 0;
            glGenBuffers(1, &buffer);
            glBindBuffer(kind, buffer);
            glBufferData(kind, static_cast<GLsizeiptr>(values.size() * sizeof(values[0])), values.data(),
                         GL_STATIC_DRAW);
        };
        const auto at = [](std::size_t bytes) { return reinterpret_cast<const void*>(bytes); };
        glGenVertexArrays(1, &arrays);
        glBindVertexArray(arrays);
        fill(GL_ELEMENT_ARRAY_BUFFER, mesh.shape().triangles);
        fill(GL_ARRAY_BUFFER, mesh.shape().vertices);
        constexpr GLsizei size = sizeof(Mesh::Vertex);
        glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, size, at(offsetof(Mesh::Vertex, position)));
        glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, size, at(offsetof(Mesh::Vertex, uv)));
        for (const GLuint place : {0, 1}) glEnableVertexAttribArray(place);
        if (mesh.shape().weights.empty()) return arrays;
        fill(GL_ARRAY_BUFFER, mesh.shape().weights);
        constexpr GLsizei weightSize = sizeof(Mesh::Weights);
        glVertexAttribIPointer(3, 4, GL_UNSIGNED_BYTE, weightSize, at(offsetof(Mesh::Weights, bones)));
        glVertexAttribPointer(4, 4, GL_FLOAT, GL_FALSE, weightSize, at(offsetof(Mesh::Weights, shares)));
        for (const GLuint place : {3, 4}) glEnableVertexAttribArray(place);
        return arrays;
    }

    Program program, bentProgram;
    std::vector<GLuint> textures;
    std::vector<Thing> things;
    std::unordered_map<const Mesh*, GLuint> meshes;
    std::vector<Vector4> bones;
    GLuint boneBuffer = 0;
    GLuint target = 0;
};

struct Place {
    Window window{{.title = "", .width = PlainLoop::width, .height = PlainLoop::height, .isHeadless = true}};
    Graphics graphics{window};
    Town town;
};
Place& place() {
    keepFreedMemory();
    static Place& instance = *new Place;
    return instance;
}

void townWithHeroes(benchmark::State& state) {
    Town& town = place().town;
    float time = 0;
    for (auto _ : state) {
        town.moveHeroes(time += 0.02f);
        Frame::getInstance().run();
    }
    state.counters["things"] = static_cast<double>(DrawList(town.camera).items().size());
}
BENCHMARK(townWithHeroes)->Unit(benchmark::kMillisecond);

/// The same with a sun, its shadow map and two lamps.
void townInItsLight(benchmark::State& state) {
    Town& town = place().town;
    const auto use = [&](const char* shader) {
        for (const Handle<Material>& material : town.materials) material->shader(Shader::named(shader));
    };
    use("Model/Lit");
    SceneObject& lights = SceneObject::make("lights");
    lights.transform().euler({50, 30, 0});
    auto& sun = lights.add<Light>();
    sun.type = Light::Type::directional;
    sun.shadows = ShadowQuality::soft;
    for (const float x : {-5.0f, 5.0f}) {
        auto& lamp = SceneObject::make("lamp", lights).add<Light>();
        lamp.transform().position({x, 3, 5});
    }
    Quality::getInstance().shadowDistance = 60;
    float time = 0;
    for (auto _ : state) {
        town.moveHeroes(time += 0.02f);
        Frame::getInstance().run();
    }
    lights.destroyNow();
    use("Model/Unlit");
}
BENCHMARK(townInItsLight)->Unit(benchmark::kMillisecond);

void plainLoop(benchmark::State& state) {
    PlainLoop loop(place().town);
    for (auto _ : state) loop.draw();
}
BENCHMARK(plainLoop)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
