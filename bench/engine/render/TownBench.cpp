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
#include "engine/render/light/LightShader.h"
#include "engine/render/light/Lighting.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>
#include <dlfcn.h>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <ctime>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

// Measures how long the engine takes to draw a town with heroes. For comparison, a plain loop draws the same
// triangles in the same light. It has sorted them by material and computed all matrices beforehand, so it is
// as fast as the graphics device can be.

namespace {

/// Counts all calls to the graphics device, from the engine and from the plain loop.
struct Calls {
    int draws = 0;
    int states = 0;
    int values = 0;
} calls;

template <class Function>
Function* original(const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

// These functions replace those of the graphics driver: they count each call, and pass it on to the driver.
#define COUNTED(kind, name, parameters, arguments)                   \
    void GL_APIENTRY name parameters {                               \
        static auto* const driver = original<decltype(name)>(#name); \
        ++calls.kind;                                                \
        driver arguments;                                            \
    }
extern "C" {
COUNTED(draws, glDrawElements, (GLenum a, GLsizei b, GLenum c, const void* d), (a, b, c, d))
COUNTED(states, glUseProgram, (GLuint a), (a))
COUNTED(states, glBindVertexArray, (GLuint a), (a))
COUNTED(states, glActiveTexture, (GLenum a), (a))
COUNTED(states, glBindTexture, (GLenum a, GLuint b), (a, b))
COUNTED(states, glBindSampler, (GLuint a, GLuint b), (a, b))
COUNTED(states, glBindFramebuffer, (GLenum a, GLuint b), (a, b))
COUNTED(states, glBindBufferRange, (GLenum a, GLuint b, GLuint c, GLintptr d, GLsizeiptr e), (a, b, c, d, e))
COUNTED(states, glEnable, (GLenum a), (a))
COUNTED(states, glDisable, (GLenum a), (a))
COUNTED(states, glCullFace, (GLenum a), (a))
COUNTED(states, glDepthFunc, (GLenum a), (a))
COUNTED(states, glDepthMask, (GLboolean a), (a))
COUNTED(states, glColorMask, (GLboolean a, GLboolean b, GLboolean c, GLboolean d), (a, b, c, d))
COUNTED(states, glBlendFunc, (GLenum a, GLenum b), (a, b))
COUNTED(values, glUniform1f, (GLint a, GLfloat b), (a, b))
COUNTED(values, glUniform4i, (GLint a, GLint b, GLint c, GLint d, GLint e), (a, b, c, d, e))
COUNTED(values, glUniform4iv, (GLint a, GLsizei b, const GLint* c), (a, b, c))
COUNTED(values, glUniform4fv, (GLint a, GLsizei b, const GLfloat* c), (a, b, c))
COUNTED(values, glUniformMatrix4fv, (GLint a, GLsizei b, GLboolean c, const GLfloat* d), (a, b, c, d))
}
#undef COUNTED

namespace engine {
namespace {

constexpr int modelCount = 1200, materialCount = 20, heroCount = 200, visibleHeroCount = 50, boneCount = 30;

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
        shape.inverseBindPoses.push_back(inverse(placement({0, 1.8f * i / boneCount, 0}, {}, {1, 1, 1})));
    return shape;
}

/// The town and 50 heroes are in front of the camera, the other 150 heroes behind it.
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

    /// Turns the hips of all heroes, as an animation does. That moves all their other bones, too.
    void animateHeroes(float time) {
        for (const Handle<Transform>& hips : hipsOfAllHeroes)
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
        const bool isVisible = number < visibleHeroCount;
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
        hipsOfAllHeroes.push_back(model.bones[0]);
    }

    std::vector<Handle<Transform>> hipsOfAllHeroes;
};

/// Draws everything that the town's camera sees, in the simplest possible way.
class SimpleRenderer {
public:
    SimpleRenderer(const Town& town, bool isLit) : isLit(isLit), list(town.camera), lighting(list) {
        const std::string light = isLit ? "#define LIT\n#define SHADOWED\n#define LEVEL 600\n" : "";
        programs = {link(light), link(light + "#define BENT\n")};
        casters = {link(""), link("#define BENT\n")};
        for (const Handle<Material>& material : town.materials) {
            textures.push_back(uploadTexture(material->mainTexture()->image()));
            for (const DrawList::Item* item : list.items())
                if (item->material == material.get()) add(*item, list, things);
        }
        if (isLit) {
            const Lighting::Cascade& whole = lighting.cascades.at(0);
            for (const DrawList shadowCasters(list, lighting.shadowDirectionAndLength, whole.fit,
                                              whole.worldToShadowMap);
                 const DrawList::Item* item : shadowCasters.items())
                add(*item, shadowCasters, shadows);
            makeShadowMap();
        }
        // For each model with bones, draw() binds a whole block of the buffer, even if the model has fewer
        // bones. Without this extra space, the last block would extend beyond the end of the buffer.
        bones.resize(bones.size() + blockSize / sizeof(Vector4));
        glGenBuffers(1, &boneBuffer);
        makeFramebuffer();
    }

    void draw() {
        glDisable(GL_BLEND);
        glDisable(GL_STENCIL_TEST);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_LEQUAL);
        glDepthMask(GL_TRUE);
        glEnable(GL_CULL_FACE);
        glCullFace(GL_BACK);
        glBindBuffer(GL_UNIFORM_BUFFER, boneBuffer);
        glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(bones.size() * sizeof(Vector4)), bones.data(),
                     GL_STREAM_DRAW);
        if (isLit) {
            glBindFramebuffer(GL_FRAMEBUFFER, shadowFramebuffer);
            glViewport(0, 0, lighting.shadowMapSize, lighting.shadowMapSize);
            glClear(GL_DEPTH_BUFFER_BIT);
            draw(shadows, casters);
            glActiveTexture(GL_TEXTURE1);
            glBindTexture(GL_TEXTURE_2D, shadowMap);
            glBindSampler(1, 0);
            glBindBuffer(GL_UNIFORM_BUFFER, lightBuffer);
            glBufferData(GL_UNIFORM_BUFFER, sizeof(lighting.block), &lighting.block, GL_STREAM_DRAW);
            glBindBufferBase(GL_UNIFORM_BUFFER, 1, lightBuffer);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, target);
        glViewport(0, 0, width, height);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        draw(things, programs);
        glFinish();
    }

    static constexpr int width = 1280, height = 720;

private:
    static constexpr GLsizeiptr blockSize = 3 * 256 * sizeof(Vector4);
    struct Program {
        GLuint id;
        GLint toView, toWorld, sun, further;
    };
    struct Thing {
        GLuint texture;
        GLuint arrays;
        GLsizei count;
        GLintptr bones;
        Matrix toView, toWorld;
        Lighting::ModelLights light;
    };

    void draw(const std::vector<Thing>& all, const std::array<Program, 2>& use) {
        glActiveTexture(GL_TEXTURE0);
        glBindSampler(0, 0);
        const Thing* last = nullptr;
        for (const Thing& thing : all) {
            const Program& used = use[thing.bones < 0 ? 0 : 1];
            if (!last || last->texture != thing.texture) glBindTexture(GL_TEXTURE_2D, thing.texture);
            if (!last || (last->bones < 0) != (thing.bones < 0)) glUseProgram(used.id);
            if (thing.bones >= 0) glBindBufferRange(GL_UNIFORM_BUFFER, 0, boneBuffer, thing.bones, blockSize);
            glUniformMatrix4fv(used.toView, 1, GL_FALSE, glm::value_ptr(thing.toView));
            if (used.toWorld >= 0) {
                glUniformMatrix4fv(used.toWorld, 1, GL_FALSE, glm::value_ptr(thing.toWorld));
                glUniform4i(used.sun, thing.light.sun, thing.light.receivesShadows, 0, 0);
                glUniform4iv(used.further, 1, thing.light.further.data());
            }
            glBindVertexArray(thing.arrays);
            glDrawElements(GL_TRIANGLES, thing.count, GL_UNSIGNED_INT, nullptr);
            last = &thing;
        }
    }

    static Program link(const std::string& define) {
        const std::string start = "#version 300 es\nprecision highp float;\nprecision highp int;\n" + define;
        const std::string light = define.starts_with("#define LIT") ? std::string(lightFunctionsSource) : "";
        const GLuint id = glCreateProgram();
        for (const auto& [kind, text] : {std::pair(GL_VERTEX_SHADER, std::string(R"(
                layout(location = 0) in vec3 position;
                layout(location = 1) in vec2 vertexUv;
                uniform mat4 toView;
                out vec2 uv;
                #ifdef LIT
                uniform mat4 toWorld;
                out vec3 worldPosition;
                out vec3 worldNormal;
                out vec2 lightmapUv;
                #endif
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
                    #ifdef LIT
                    worldPosition = (toWorld * place).xyz;
                    worldNormal = vec3(0.0);
                    lightmapUv = uv;
                    #endif
                })")),
                                         std::pair(GL_FRAGMENT_SHADER, R"(
                in vec2 uv;
                uniform sampler2D picture;
                out vec4 pixel;
                #ifdef LIT
                in vec3 worldPosition;
                )" + light + R"(
                void main() { pixel = lit(texture(picture, uv)); }
                #else
                void main() { pixel = texture(picture, uv); }
                #endif
                )")}) {
            const GLuint stage = glCreateShader(static_cast<GLenum>(kind));
            const std::string whole = start + text;
            const char* const begin = whole.c_str();
            glShaderSource(stage, 1, &begin, nullptr);
            glCompileShader(stage);
            glAttachShader(id, stage);
        }
        glLinkProgram(id);
        glUseProgram(id);
        glUniform1i(glGetUniformLocation(id, "shadowMap"), 1);
        if (const GLuint block = glGetUniformBlockIndex(id, "Light"); block != GL_INVALID_INDEX)
            glUniformBlockBinding(id, block, 1);
        const auto find = [id](const char* name) { return glGetUniformLocation(id, name); };
        return {id, find("toView"), find("toWorld"), find("lighting"), find("furtherLights")};
    }

    static GLuint uploadTexture(const Image& image) {
        GLuint texture = 0;
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, image.width(), image.height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     image.data().data());
        glGenerateMipmap(GL_TEXTURE_2D);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
        return texture;
    }

    void makeShadowMap() {
        const int side = lighting.shadowMapSize;
        glGenBuffers(1, &lightBuffer);
        glGenTextures(1, &shadowMap);
        glBindTexture(GL_TEXTURE_2D, shadowMap);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, side, side);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glGenFramebuffers(1, &shadowFramebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, shadowFramebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadowMap, 0);
    }

    void makeFramebuffer() {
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

    void add(const DrawList::Item& item, const DrawList& list, std::vector<Thing>& things) {
        Thing thing{.texture = textures.back(),
                    .arrays = vertexArrayOf(*item.mesh),
                    .count = static_cast<GLsizei>(item.mesh->shape().triangles.size()),
                    .bones = -1,
                    .toView = item.toView,
                    .toWorld = item.toWorld,
                    .light = lighting.on(item)};
        if (item.pose >= 0) {
            bones.resize((bones.size() + 15) / 16 * 16);
            thing.bones = static_cast<GLintptr>(bones.size() * sizeof(Vector4));
            for (const Matrix& bone : list.poses()[static_cast<std::size_t>(item.pose)])
                for (int row = 0; row < 3; ++row)
                    bones.push_back({bone[0][row], bone[1][row], bone[2][row], bone[3][row]});
        }
        things.push_back(thing);
    }

    GLuint vertexArrayOf(const Mesh& mesh) {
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
        constexpr GLsizei weightSize = sizeof(Mesh::BoneWeights);
        glVertexAttribIPointer(3, 4, GL_UNSIGNED_BYTE, weightSize, at(offsetof(Mesh::BoneWeights, bones)));
        glVertexAttribPointer(4, 4, GL_FLOAT, GL_FALSE, weightSize, at(offsetof(Mesh::BoneWeights, shares)));
        for (const GLuint place : {3, 4}) glEnableVertexAttribArray(place);
        return arrays;
    }

    const bool isLit;
    const DrawList list;
    const Lighting lighting;
    /// In both arrays, the first program is for models without bones, and the second for models with bones.
    std::array<Program, 2> programs{}, casters{};
    std::vector<GLuint> textures;
    std::vector<Thing> things, shadows;
    std::unordered_map<const Mesh*, GLuint> meshes;
    std::vector<Vector4> bones;
    GLuint boneBuffer = 0, lightBuffer = 0;
    GLuint target = 0, shadowFramebuffer = 0, shadowMap = 0;
};

struct Place {
    Window window{
        {.title = "", .width = SimpleRenderer::width, .height = SimpleRenderer::height, .isHeadless = true}};
    Graphics graphics{window};
    Town town;
};
Place& place() {
    keepFreedMemory();
    static Place& instance = *new Place;
    return instance;
}

/// Measures frames that `draw` draws. The graphics driver may have threads of its own, so the counters show
/// the processor time of this thread and of all threads.
template <class Draw>
void measure(benchmark::State& state, Draw draw) {
    draw();
    calls = {};
    const std::clock_t begin = std::clock();
    timespec start{}, end{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &start);
    for (auto _ : state) draw();
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &end);
    const auto perFrame = [&](double sum) { return sum / static_cast<double>(state.iterations()); };
    state.counters["draw calls"] = perFrame(calls.draws);
    state.counters["state changes"] = perFrame(calls.states);
    state.counters["values"] = perFrame(calls.values);
    state.counters["this thread, ms"] = perFrame(static_cast<double>(end.tv_sec - start.tv_sec) * 1e3 +
                                                 static_cast<double>(end.tv_nsec - start.tv_nsec) * 1e-6);
    state.counters["all threads, ms"] =
        perFrame(static_cast<double>(std::clock() - begin) * 1e3 / CLOCKS_PER_SEC);
}

/// A sun with its shadow map, and two lamps.
class Lights {
public:
    explicit Lights(const Town& town) : town(town) {
        use("Model/Lit");
        lights.transform().euler({50, 30, 0});
        auto& sun = lights.add<Light>();
        sun.type = Light::Type::directional;
        sun.shadows = ShadowQuality::soft;
        for (const float x : {-5.0f, 5.0f}) {
            auto& lamp = SceneObject::make("lamp", lights).add<Light>();
            lamp.transform().position({x, 3, 5});
        }
        Quality::getInstance().shadowDistance = 60;
    }
    ~Lights() {
        lights.destroyNow();
        use("Model/Unlit");
    }

private:
    void use(const char* shader) const {
        for (const Handle<Material>& material : town.materials) material->shader(Shader::named(shader));
    }

    const Town& town;
    SceneObject& lights = SceneObject::make("lights");
};

void drawTown(benchmark::State& state) {
    Town& town = place().town;
    float time = 0;
    measure(state, [&] {
        town.animateHeroes(time += 0.02f);
        Frame::getInstance().run();
    });
}

void townWithHeroes(benchmark::State& state) {
    drawTown(state);
}
BENCHMARK(townWithHeroes)->Unit(benchmark::kMillisecond);

void townWithSimpleRenderer(benchmark::State& state) {
    SimpleRenderer loop(place().town, false);
    measure(state, [&] { loop.draw(); });
}
BENCHMARK(townWithSimpleRenderer)->Unit(benchmark::kMillisecond);

void litTown(benchmark::State& state) {
    const Lights lights(place().town);
    drawTown(state);
}
BENCHMARK(litTown)->Unit(benchmark::kMillisecond);

void litTownWithSimpleRenderer(benchmark::State& state) {
    const Lights lights(place().town);
    SimpleRenderer loop(place().town, true);
    measure(state, [&] { loop.draw(); });
}
BENCHMARK(litTownWithSimpleRenderer)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
