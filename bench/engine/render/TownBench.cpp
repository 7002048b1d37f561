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
struct GraphicsCallCounts {
    int drawCalls = 0;
    int stateChanges = 0;
    int uniformUpdates = 0;
} graphicsCalls;

template <class Function>
Function* driverFunction(const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

// These functions replace those of the graphics driver: they count each call, and pass it on to the driver.
#define COUNTED(kind, name, parameters, arguments)                         \
    void GL_APIENTRY name parameters {                                     \
        static auto* const driver = driverFunction<decltype(name)>(#name); \
        ++graphicsCalls.kind;                                              \
        driver arguments;                                                  \
    }
extern "C" {
COUNTED(drawCalls, glDrawElements, (GLenum a, GLsizei b, GLenum c, const void* d), (a, b, c, d))
COUNTED(stateChanges, glUseProgram, (GLuint a), (a))
COUNTED(stateChanges, glBindVertexArray, (GLuint a), (a))
COUNTED(stateChanges, glActiveTexture, (GLenum a), (a))
COUNTED(stateChanges, glBindTexture, (GLenum a, GLuint b), (a, b))
COUNTED(stateChanges, glBindSampler, (GLuint a, GLuint b), (a, b))
COUNTED(stateChanges, glBindFramebuffer, (GLenum a, GLuint b), (a, b))
COUNTED(stateChanges, glBindBufferRange, (GLenum a, GLuint b, GLuint c, GLintptr d, GLsizeiptr e),
        (a, b, c, d, e))
COUNTED(stateChanges, glEnable, (GLenum a), (a))
COUNTED(stateChanges, glDisable, (GLenum a), (a))
COUNTED(stateChanges, glCullFace, (GLenum a), (a))
COUNTED(stateChanges, glDepthFunc, (GLenum a), (a))
COUNTED(stateChanges, glDepthMask, (GLboolean a), (a))
COUNTED(stateChanges, glColorMask, (GLboolean a, GLboolean b, GLboolean c, GLboolean d), (a, b, c, d))
COUNTED(stateChanges, glBlendFunc, (GLenum a, GLenum b), (a, b))
COUNTED(uniformUpdates, glUniform1f, (GLint a, GLfloat b), (a, b))
COUNTED(uniformUpdates, glUniform4i, (GLint a, GLint b, GLint c, GLint d, GLint e), (a, b, c, d, e))
COUNTED(uniformUpdates, glUniform4iv, (GLint a, GLsizei b, const GLint* c), (a, b, c))
COUNTED(uniformUpdates, glUniform4fv, (GLint a, GLsizei b, const GLfloat* c), (a, b, c))
COUNTED(uniformUpdates, glUniformMatrix4fv, (GLint a, GLsizei b, GLboolean c, const GLfloat* d), (a, b, c, d))
}
#undef COUNTED

namespace engine {
namespace {

constexpr int modelCount = 1200, materialCount = 20, heroCount = 200, visibleHeroCount = 50, boneCount = 30;

Mesh::Shape towerShape(int ringCount, float maxRadius, float height) {
    Mesh::Shape shape;
    constexpr int sideCount = 12;
    for (int ring = 0; ring <= ringCount; ++ring)
        for (int side = 0; side <= sideCount; ++side) {
            const float angle = 6.2831853f * static_cast<float>(side) / sideCount;
            const float relativeHeight = static_cast<float>(ring) / static_cast<float>(ringCount);
            const float ringRadius = maxRadius * (0.8f + 0.2f * std::sin(9 * relativeHeight));
            shape.vertices.push_back(
                {{ringRadius * std::cos(angle), height * relativeHeight, ringRadius * std::sin(angle)},
                 {static_cast<float>(side) / sideCount, relativeHeight},
                 {}});
        }
    for (int ring = 0; ring < ringCount; ++ring)
        for (int side = 0; side < sideCount; ++side) {
            const auto cornerIndex = static_cast<std::uint32_t>(ring * (sideCount + 1) + side);
            const std::uint32_t upperCornerIndex = cornerIndex + sideCount + 1;
            shape.triangles.insert(shape.triangles.end(),
                                   {cornerIndex, upperCornerIndex + 1, upperCornerIndex, cornerIndex,
                                    cornerIndex + 1, upperCornerIndex + 1});
        }
    return shape;
}

Mesh::Shape heroShape() {
    Mesh::Shape shape = towerShape(2 * boneCount, 0.3f, 1.8f);
    for (const Mesh::Vertex& vertex : shape.vertices) {
        const auto bone = static_cast<std::uint8_t>(
            std::min(static_cast<int>(vertex.position.y / 1.8f * boneCount), boneCount - 1));
        const auto nextBone = static_cast<std::uint8_t>(std::min(bone + 1, boneCount - 1));
        shape.weights.push_back({{bone, nextBone}, {0.5f, 0.5f}});
    }
    for (int i = 0; i < boneCount; ++i)
        shape.inverseBindPoses.push_back(inverse(composeMatrix({0, 1.8f * i / boneCount, 0}, {}, {1, 1, 1})));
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
        for (int i = 0; i < 10; ++i) meshes.emplace_back(Mesh::make(towerShape(4 + i, 0.4f, 1 + 0.1f * i)));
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
    Mesh& heroMesh = Mesh::make(heroShape());

private:
    void addHero(int number) {
        SceneObject& object = SceneObject::make("hero", root);
        const bool isVisible = number < visibleHeroCount;
        object.transform().localPosition({1.1f * static_cast<float>(number % 10 - 5), 0,
                                          isVisible ? -2 - 1.1f * static_cast<float>(number / 10) : -60});
        auto& renderer = object.add<SkinnedMeshRenderer>();
        renderer.mesh = heroMesh;
        renderer.sharedMaterials({materials[number % 3]});
        Handle<SceneObject> parentBone = object;
        for (int i = 0; i < boneCount; ++i) {
            parentBone = SceneObject::make("bone", parentBone);
            parentBone->transform().localPosition({0, i == 0 ? 0 : 1.8f / boneCount, 0});
            renderer.bones.emplace_back(parentBone->transform());
        }
        hipsOfAllHeroes.push_back(renderer.bones[0]);
    }

    std::vector<Handle<Transform>> hipsOfAllHeroes;
};

/// Draws everything that the town's camera sees, in the simplest possible way.
class SimpleRenderer {
public:
    SimpleRenderer(const Town& town, bool isLit) : isLit(isLit), drawList(town.camera), lighting(drawList) {
        const std::string lightDefines = isLit ? "#define LIT\n#define SHADOWED\n#define LEVEL 600\n" : "";
        modelPrograms = {linkProgram(lightDefines), linkProgram(lightDefines + "#define SKINNED\n")};
        shadowPrograms = {linkProgram(""), linkProgram("#define SKINNED\n")};
        for (const Handle<Material>& material : town.materials) {
            textures.push_back(uploadTexture(material->mainTexture()->image()));
            for (const DrawList::Item* item : drawList.items())
                if (item->material == material.get()) addThing(*item, drawList, drawnThings);
        }
        if (isLit) {
            const Lighting::Cascade& firstCascade = lighting.cascades.at(0);
            for (const DrawList shadowCasters(drawList, lighting.shadowVector, firstCascade.cullingMatrix,
                                              firstCascade.worldToShadowMap);
                 const DrawList::Item* item : shadowCasters.items())
                addThing(*item, shadowCasters, shadowCastingThings);
            makeShadowMap();
        }
        // For each model with bones, draw() binds a whole block of the buffer, even if the model has fewer
        // bones. Without this extra space, the last block would extend beyond the end of the buffer.
        boneMatrixRows.resize(boneMatrixRows.size() + boneBlockSize / sizeof(Vector4));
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
        glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(boneMatrixRows.size() * sizeof(Vector4)),
                     boneMatrixRows.data(), GL_STREAM_DRAW);
        if (isLit) {
            glBindFramebuffer(GL_FRAMEBUFFER, shadowFramebuffer);
            glViewport(0, 0, lighting.shadowMapSize, lighting.shadowMapSize);
            glClear(GL_DEPTH_BUFFER_BIT);
            draw(shadowCastingThings, shadowPrograms);
            glActiveTexture(GL_TEXTURE1);
            glBindTexture(GL_TEXTURE_2D, shadowMap);
            glBindSampler(1, 0);
            glBindBuffer(GL_UNIFORM_BUFFER, lightBuffer);
            glBufferData(GL_UNIFORM_BUFFER, sizeof(lighting.uniformBlock), &lighting.uniformBlock,
                         GL_STREAM_DRAW);
            glBindBufferBase(GL_UNIFORM_BUFFER, 1, lightBuffer);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, targetFramebuffer);
        glViewport(0, 0, width, height);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        draw(drawnThings, modelPrograms);
        glFinish();
    }

    static constexpr int width = 1280, height = 720;

private:
    static constexpr GLsizeiptr boneBlockSize = 3 * 256 * sizeof(Vector4);
    struct Program {
        GLuint id;
        GLint toClipSpaceLocation, toWorldLocation, lightingLocation, furtherLightsLocation;
    };
    struct Thing {
        GLuint texture;
        GLuint vertexArray;
        GLsizei indexCount;
        GLintptr boneOffset;
        Matrix toClipSpace, toWorld;
        Lighting::ModelLights lights;
    };

    void draw(const std::vector<Thing>& thingsToDraw, const std::array<Program, 2>& passPrograms) {
        glActiveTexture(GL_TEXTURE0);
        glBindSampler(0, 0);
        const Thing* previousThing = nullptr;
        for (const Thing& thing : thingsToDraw) {
            const Program& program = passPrograms[thing.boneOffset < 0 ? 0 : 1];
            if (!previousThing || previousThing->texture != thing.texture)
                glBindTexture(GL_TEXTURE_2D, thing.texture);
            if (!previousThing || (previousThing->boneOffset < 0) != (thing.boneOffset < 0))
                glUseProgram(program.id);
            if (thing.boneOffset >= 0)
                glBindBufferRange(GL_UNIFORM_BUFFER, 0, boneBuffer, thing.boneOffset, boneBlockSize);
            glUniformMatrix4fv(program.toClipSpaceLocation, 1, GL_FALSE, glm::value_ptr(thing.toClipSpace));
            if (program.toWorldLocation >= 0) {
                glUniformMatrix4fv(program.toWorldLocation, 1, GL_FALSE, glm::value_ptr(thing.toWorld));
                glUniform4i(program.lightingLocation, thing.lights.sunIndex, thing.lights.receivesShadows, 0,
                            0);
                glUniform4iv(program.furtherLightsLocation, 1, thing.lights.furtherLights.data());
            }
            glBindVertexArray(thing.vertexArray);
            glDrawElements(GL_TRIANGLES, thing.indexCount, GL_UNSIGNED_INT, nullptr);
            previousThing = &thing;
        }
    }

    static Program linkProgram(const std::string& defines) {
        const std::string sourcePrefix =
            "#version 300 es\nprecision highp float;\nprecision highp int;\n" + defines;
        const std::string lightFunctions =
            defines.starts_with("#define LIT") ? std::string(lightFunctionsSource) : "";
        const GLuint programId = glCreateProgram();
        for (const auto& [kind, text] : {std::pair(GL_VERTEX_SHADER, std::string(R"(
                layout(location = 0) in vec3 position;
                layout(location = 1) in vec2 vertexUv;
                uniform mat4 toClipSpace;
                out vec2 uv;
                #ifdef LIT
                uniform mat4 toWorld;
                out vec3 worldPosition;
                out vec3 worldNormal;
                out vec2 lightmapUv;
                #endif
                #ifdef SKINNED
                layout(location = 3) in uvec4 bones;
                layout(location = 4) in vec4 boneWeights;
                layout(std140) uniform Bones { vec4 boneRows[3 * 256]; };
                vec4 blendedBoneRow(uint rowIndex) {
                    return boneRows[bones.x * 3u + rowIndex] * boneWeights.x +
                           boneRows[bones.y * 3u + rowIndex] * boneWeights.y +
                           boneRows[bones.z * 3u + rowIndex] * boneWeights.z +
                           boneRows[bones.w * 3u + rowIndex] * boneWeights.w;
                }
                #endif
                void main() {
                    vec4 localPosition = vec4(position, 1.0);
                    #ifdef SKINNED
                    localPosition = vec4(dot(blendedBoneRow(0u), localPosition), dot(blendedBoneRow(1u), localPosition),
                                         dot(blendedBoneRow(2u), localPosition), 1.0);
                    #endif
                    uv = vertexUv;
                    gl_Position = toClipSpace * localPosition;
                    #ifdef LIT
                    worldPosition = (toWorld * localPosition).xyz;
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
                )" + lightFunctions + R"(
                void main() { pixel = lit(texture(picture, uv)); }
                #else
                void main() { pixel = texture(picture, uv); }
                #endif
                )")}) {
            const GLuint shader = glCreateShader(static_cast<GLenum>(kind));
            const std::string source = sourcePrefix + text;
            const char* const sourceText = source.c_str();
            glShaderSource(shader, 1, &sourceText, nullptr);
            glCompileShader(shader);
            glAttachShader(programId, shader);
        }
        glLinkProgram(programId);
        glUseProgram(programId);
        glUniform1i(glGetUniformLocation(programId, "shadowMap"), 1);
        if (const GLuint block = glGetUniformBlockIndex(programId, "Light"); block != GL_INVALID_INDEX)
            glUniformBlockBinding(programId, block, 1);
        const auto uniformLocation = [programId](const char* name) {
            return glGetUniformLocation(programId, name);
        };
        return {programId, uniformLocation("toClipSpace"), uniformLocation("toWorld"),
                uniformLocation("lighting"), uniformLocation("furtherLights")};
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
        std::array<GLuint, 2> renderbuffers{};
        glGenFramebuffers(1, &targetFramebuffer);
        glGenRenderbuffers(2, renderbuffers.data());
        glBindFramebuffer(GL_FRAMEBUFFER, targetFramebuffer);
        for (const auto& [buffer, format, attachment] :
             {std::tuple(renderbuffers[0], GL_RGBA8, GL_COLOR_ATTACHMENT0),
              std::tuple(renderbuffers[1], GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT)}) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffer);
            glRenderbufferStorage(GL_RENDERBUFFER, static_cast<GLenum>(format), width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, static_cast<GLenum>(attachment), GL_RENDERBUFFER,
                                      buffer);
        }
    }

    void addThing(const DrawList::Item& item, const DrawList& list, std::vector<Thing>& things) {
        Thing thing{.texture = textures.back(),
                    .vertexArray = vertexArrayOf(*item.mesh),
                    .indexCount = static_cast<GLsizei>(item.mesh->shape().triangles.size()),
                    .boneOffset = -1,
                    .toClipSpace = item.toClipSpace,
                    .toWorld = item.toWorld,
                    .lights = lighting.lightsFor(item)};
        if (item.poseIndex >= 0) {
            boneMatrixRows.resize((boneMatrixRows.size() + 15) / 16 * 16);
            thing.boneOffset = static_cast<GLintptr>(boneMatrixRows.size() * sizeof(Vector4));
            for (const Matrix& bone : list.poses()[static_cast<std::size_t>(item.poseIndex)])
                for (int row = 0; row < 3; ++row)
                    boneMatrixRows.push_back({bone[0][row], bone[1][row], bone[2][row], bone[3][row]});
        }
        things.push_back(thing);
    }

    GLuint vertexArrayOf(const Mesh& mesh) {
        GLuint& vertexArray = vertexArraysByMesh[&mesh];
        if (vertexArray) return vertexArray;
        const auto uploadBuffer = [](GLenum bufferTarget, const auto& values) {
            GLuint buffer = 0;
            glGenBuffers(1, &buffer);
            glBindBuffer(bufferTarget, buffer);
            glBufferData(bufferTarget, static_cast<GLsizeiptr>(values.size() * sizeof(values[0])),
                         values.data(), GL_STATIC_DRAW);
        };
        const auto bufferOffset = [](std::size_t bytes) { return reinterpret_cast<const void*>(bytes); };
        glGenVertexArrays(1, &vertexArray);
        glBindVertexArray(vertexArray);
        uploadBuffer(GL_ELEMENT_ARRAY_BUFFER, mesh.shape().triangles);
        uploadBuffer(GL_ARRAY_BUFFER, mesh.shape().vertices);
        constexpr GLsizei vertexSize = sizeof(Mesh::Vertex);
        glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, vertexSize,
                              bufferOffset(offsetof(Mesh::Vertex, position)));
        glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, vertexSize, bufferOffset(offsetof(Mesh::Vertex, uv)));
        for (const GLuint attributeIndex : {0, 1}) glEnableVertexAttribArray(attributeIndex);
        if (mesh.shape().weights.empty()) return vertexArray;
        uploadBuffer(GL_ARRAY_BUFFER, mesh.shape().weights);
        constexpr GLsizei weightSize = sizeof(Mesh::BoneWeights);
        glVertexAttribIPointer(3, 4, GL_UNSIGNED_BYTE, weightSize,
                               bufferOffset(offsetof(Mesh::BoneWeights, bones)));
        glVertexAttribPointer(4, 4, GL_FLOAT, GL_FALSE, weightSize,
                              bufferOffset(offsetof(Mesh::BoneWeights, shares)));
        for (const GLuint attributeIndex : {3, 4}) glEnableVertexAttribArray(attributeIndex);
        return vertexArray;
    }

    const bool isLit;
    const DrawList drawList;
    const Lighting lighting;
    /// In both arrays, the first program is for models without bones, and the second for models with bones.
    std::array<Program, 2> modelPrograms{}, shadowPrograms{};
    std::vector<GLuint> textures;
    std::vector<Thing> drawnThings, shadowCastingThings;
    std::unordered_map<const Mesh*, GLuint> vertexArraysByMesh;
    std::vector<Vector4> boneMatrixRows;
    GLuint boneBuffer = 0, lightBuffer = 0;
    GLuint targetFramebuffer = 0, shadowFramebuffer = 0, shadowMap = 0;
};

struct TownScreen {
    Window window{
        {.title = "", .width = SimpleRenderer::width, .height = SimpleRenderer::height, .isHeadless = true}};
    Graphics graphics{window};
    Town town;
};
TownScreen& townScreen() {
    keepFreedMemory();
    static TownScreen& instance = *new TownScreen;
    return instance;
}

/// Measures frames that `draw` draws. The graphics driver may have threads of its own, so the counters show
/// the processor time of this thread and of all threads.
template <class Draw>
void measure(benchmark::State& state, Draw draw) {
    draw();
    graphicsCalls = {};
    const std::clock_t processStart = std::clock();
    timespec threadStart{}, threadEnd{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &threadStart);
    for (auto _ : state) draw();
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &threadEnd);
    const auto perFrame = [&](double sum) { return sum / static_cast<double>(state.iterations()); };
    state.counters["draw calls"] = perFrame(graphicsCalls.drawCalls);
    state.counters["state changes"] = perFrame(graphicsCalls.stateChanges);
    state.counters["values"] = perFrame(graphicsCalls.uniformUpdates);
    state.counters["this thread, ms"] =
        perFrame(static_cast<double>(threadEnd.tv_sec - threadStart.tv_sec) * 1e3 +
                 static_cast<double>(threadEnd.tv_nsec - threadStart.tv_nsec) * 1e-6);
    state.counters["all threads, ms"] =
        perFrame(static_cast<double>(std::clock() - processStart) * 1e3 / CLOCKS_PER_SEC);
}

/// A sun with its shadow map, and two lamps.
class TownLights {
public:
    explicit TownLights(const Town& town) : town(town) {
        useShader("Model/Lit");
        lightsParent.transform().euler({50, 30, 0});
        auto& sun = lightsParent.add<Light>();
        sun.type = Light::Type::directional;
        sun.shadows = ShadowQuality::soft;
        for (const float x : {-5.0f, 5.0f}) {
            auto& lamp = SceneObject::make("lamp", lightsParent).add<Light>();
            lamp.transform().position({x, 3, 5});
        }
        Quality::getInstance().shadowDistance = 60;
    }
    ~TownLights() {
        lightsParent.destroyNow();
        useShader("Model/Unlit");
    }

private:
    void useShader(const char* shaderName) const {
        for (const Handle<Material>& material : town.materials) material->shader(Shader::named(shaderName));
    }

    const Town& town;
    SceneObject& lightsParent = SceneObject::make("lights");
};

void drawTown(benchmark::State& state) {
    Town& town = townScreen().town;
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
    SimpleRenderer simpleRenderer(townScreen().town, false);
    measure(state, [&] { simpleRenderer.draw(); });
}
BENCHMARK(townWithSimpleRenderer)->Unit(benchmark::kMillisecond);

void litTown(benchmark::State& state) {
    const TownLights lights(townScreen().town);
    drawTown(state);
}
BENCHMARK(litTown)->Unit(benchmark::kMillisecond);

void litTownWithSimpleRenderer(benchmark::State& state) {
    const TownLights lights(townScreen().town);
    SimpleRenderer simpleRenderer(townScreen().town, true);
    measure(state, [&] { simpleRenderer.draw(); });
}
BENCHMARK(litTownWithSimpleRenderer)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
