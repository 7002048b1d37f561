#include "engine/render/gl/GlDevice.h"

#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Quality.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/Renderer.h"
#include "engine/render/gl/GlDepth.h"
#include "engine/render/light/Lightmaps.h"
#include "engine/render/light/Surroundings.h"
#include "engine/scene/SceneObject.h"

#include <SDL.h>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>
#include <vector>

namespace engine {
namespace {

const ShaderName mainInput("_MainTex");

// Which of the samplers.
constexpr std::size_t repeating = 1, withLevels = 2;

/// Smaller textures than this, in pixels, never wait.
constexpr int smallTexture = 256 * 256;

void* offset(std::size_t bytes) {
    return reinterpret_cast<void*>(bytes);
}

Image divided(int width, int height, std::vector<std::uint8_t> data) {
    for (std::size_t i = 0; i < data.size(); i += 4)
        for (std::size_t channel = i; channel < i + 3 && data[i + 3] != 0; ++channel)
            data[channel] = static_cast<std::uint8_t>(
                std::min((data[channel] * 255 + data[i + 3] / 2) / data[i + 3], 255));
    return Image(width, height, std::move(data));
}

/// A triangle that leads nowhere becomes a point, which shows nothing.
std::vector<std::uint32_t> checkedTriangles(const Mesh::Shape& shape) {
    std::vector<std::uint32_t> checked = shape.triangles;
    for (auto corner = checked.begin(); corner != checked.end();) {
        const auto next = corner + std::min<std::ptrdiff_t>(3, checked.end() - corner);
        if (*std::max_element(corner, next) >= shape.vertices.size()) std::fill(corner, next, 0);
        corner = next;
    }
    return checked;
}

/// Null when the camera shows none.
const Material* skyOf(const DrawList& list) {
    if (list.isFlat() || list.camera.isOverlay || list.camera.clear != Camera::Clear::sky) return nullptr;
    const Handle<Material>& sky = Surroundings::current().sky;
    return sky && sky->shader() ? sky.get() : nullptr;
}

Mesh::Shape boxShape() {
    Mesh::Shape shape;
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {-1.0f, 1.0f}) {
            for (const Vector2& corner : {Vector2(-1, -1), Vector2(1, -1), Vector2(1, 1), Vector2(-1, 1)}) {
                Vector3 place;
                place[axis] = side;
                place[(axis + 1) % 3] = corner.x * side;
                place[(axis + 2) % 3] = corner.y;
                shape.vertices.push_back({place, corner * 0.5f + 0.5f, {}});
            }
            shape.joinLastFour();
        }
    return shape;
}

void setSampler(GLuint sampler, GLint edge, GLint smaller) {
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, edge);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, edge);
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, smaller);
    glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
}

}  // namespace

/// A texture that can be drawn to. With several samples for each pixel, drawing goes to a second picture that
/// is boiled down to the texture at the end.
struct GlDevice::GlTarget : GlTexture {
    using GlTexture::height, GlTexture::plain, GlTexture::width;

    GLuint framebuffer = 0;
    GLuint sampledFramebuffer = 0;
    GLuint sampledColour = 0;
    GLuint depth = 0;
    int samples = 1;
    bool isBlank = true;  ///< nobody has drawn to it

    GlTarget(const RenderTexture& source, int samples) : samples(samples) {
        width = source.width();
        height = source.height();
        isOpaque = true;  // it holds multiplied colours for everybody
        glGenTextures(1, &plain.name);
        glBindTexture(GL_TEXTURE_2D, plain.name);
        const bool isColour = source.format() == RenderTexture::Format::colour;
        const GLenum format = isColour ? GL_RGBA8 : GL_RG8;
        glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format), width, height, 0,
                     isColour ? GL_RGBA : GL_RG, GL_UNSIGNED_BYTE, nullptr);
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, plain.name, 0);
        if (samples > 1) {
            glGenFramebuffers(1, &sampledFramebuffer);
            glBindFramebuffer(GL_FRAMEBUFFER, sampledFramebuffer);
            sampledColour = addBuffer(format, GL_COLOR_ATTACHMENT0);
        }
        if (source.depthBits() > 0)
            depth = source.depthBits() > 16 ? addBuffer(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT)
                                            : addBuffer(GL_DEPTH_COMPONENT16, GL_DEPTH_ATTACHMENT);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        // What nobody has drawn yet is empty, not what other programs left there.
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glClearColor(0, 0, 0, 0);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    ~GlTarget() override {
        if (!isUsable()) return;
        glDeleteFramebuffers(1, &framebuffer);
        glDeleteFramebuffers(1, &sampledFramebuffer);
        glDeleteRenderbuffers(1, &sampledColour);
        glDeleteRenderbuffers(1, &depth);
    }
    GLuint drawnTo() const { return samples > 1 ? sampledFramebuffer : framebuffer; }

private:
    GLuint addBuffer(GLenum format, GLenum place) const {
        GLuint buffer = 0;
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples > 1 ? samples : 0, format, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
        return buffer;
    }
};

struct GlDevice::GlMesh : GlObject {
    GLuint arrays = 0;
    std::array<GLuint, 4> buffers{};  ///< vertices, triangles, weights, surfaces

    GlMesh() {
        glGenVertexArrays(1, &arrays);
        glGenBuffers(buffers.size(), buffers.data());
        glBindVertexArray(arrays);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        using Vertex = Mesh::Vertex;
        describe(0, 3, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, position));
        describe(1, 2, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, uv));
        describe(2, 4, GL_UNSIGNED_BYTE, sizeof(Vertex), offsetof(Vertex, colour));
        describe(6, 2, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, uv));
    }
    ~GlMesh() override {
        if (!isUsable()) return;
        glDeleteVertexArrays(1, &arrays);
        glDeleteBuffers(buffers.size(), buffers.data());
    }
    void upload(const Mesh::Shape& shape) {
        fill(GL_ARRAY_BUFFER, buffers[0], shape.vertices);
        fill(GL_ELEMENT_ARRAY_BUFFER, buffers[1], checkedTriangles(shape));
        if (!shape.surfaces.empty()) {
            using Surface = Mesh::Surface;
            auto surfaces = shape.surfaces;
            surfaces.resize(shape.vertices.size());
            fill(GL_ARRAY_BUFFER, buffers[3], surfaces);
            describe(5, 3, GL_FLOAT, sizeof(Surface), offsetof(Surface, normal));
            describe(6, 2, GL_FLOAT, sizeof(Surface), offsetof(Surface, lightmapUv));
        }
        if (shape.boneRests.empty()) return;
        using Weights = Mesh::Weights;
        auto weights = shape.weights;
        weights.resize(shape.vertices.size());
        for (Weights& weight : weights)
            for (std::uint8_t& bone : weight.bones)
                if (bone >= shape.boneRests.size()) bone = 0;
        fill(GL_ARRAY_BUFFER, buffers[2], weights);
        glEnableVertexAttribArray(3);
        glVertexAttribIPointer(3, 4, GL_UNSIGNED_BYTE, sizeof(Weights), offset(offsetof(Weights, bones)));
        describe(4, 4, GL_FLOAT, sizeof(Weights), offsetof(Weights, shares));
    }

private:
    static void describe(GLuint place, GLint count, GLenum type, std::size_t size, std::size_t begin) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, count, type, type == GL_UNSIGNED_BYTE, static_cast<GLsizei>(size),
                              offset(begin));
    }
    template <class T>
    static void fill(GLenum kind, GLuint buffer, const std::vector<T>& values) {
        glBindBuffer(kind, buffer);
        glBufferData(kind, static_cast<GLsizeiptr>(values.size() * sizeof(T)), values.data(),
                     GL_DYNAMIC_DRAW);
    }
};

GlDevice::GlDevice(SDL_Window& window)
    : window(window),
      white("white", Image(1, 1, {255, 255, 255, 255})),
      casting({.name = "casting",
               .blend = Shader::Blend::hidden,
               .fragment = "vec4 shade() { return vec4(1.0); }"}) {
    // Where the driver can, it tells when it has lost everything.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, SDL_GL_CONTEXT_RESET_LOSE_CONTEXT);
    context = SDL_GL_CreateContext(&window);
    if (!context) throw Error("{}", SDL_GetError());
    const auto text = [](GLenum what) {
        const auto* found = reinterpret_cast<const char*>(glGetString(what));
        return std::string(found ? found : "");
    };
    deviceName = text(GL_RENDERER);
    if (text(GL_EXTENSIONS).find("GL_KHR_robustness") != std::string::npos)
        resetStatus =
            reinterpret_cast<decltype(resetStatus)>(SDL_GL_GetProcAddress("glGetGraphicsResetStatusKHR"));
    static unsigned devices = 0;
    GlObject::currentDevice = ++devices;
    pictures += 2;
    instance = this;

    isSeen = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
    glGetIntegerv(GL_MAX_SAMPLES, &mostSamples);
    glFrontFace(GL_CW);
    glStencilFunc(GL_EQUAL, 0, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glGenSamplers(samplers.size(), samplers.data());
    for (std::size_t i = 0; i < samplers.size(); ++i)
        setSampler(samplers[i], i & repeating ? GL_REPEAT : GL_CLAMP_TO_EDGE,
                   i & withLevels ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    glGetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &boneAlignment);
    glGenBuffers(1, &bones);
    light.make();
    rectangle.change().addRectangle({-1, -1, 2, 2}, {0, 0, 1, 1});
    box.change() = boxShape();
}

GlDevice::~GlDevice() {
    instance = nullptr;
    GlObject::currentDevice = 0;
    SDL_GL_DeleteContext(context);
}

bool GlDevice::isLost() const {
    return SDL_GL_GetCurrentContext() != context || (resetStatus && resetStatus() != GL_NO_ERROR);
}

struct GlDevice::SharedShader : DeviceCopy {
    std::shared_ptr<GlShader> shader;
};

GlShader& GlDevice::on(const Shader& shader) {
    auto* copy = static_cast<SharedShader*>(shader.deviceCopy.get());
    if (copy && copy->shader->isUsable()) return *copy->shader;
    auto made = std::make_unique<SharedShader>();
    std::erase_if(shaders, [](const auto& other) { return other.expired(); });
    for (const auto& other : shaders)
        if (const auto known = other.lock(); known->isFor(shader.source())) made->shader = known;
    if (!made->shader) shaders.emplace_back(made->shader = std::make_shared<GlShader>(shader.source()));
    copy = made.get();
    shader.deviceCopy = std::move(made);
    return *copy->shader;
}

GlTexture& GlDevice::on(const Texture& texture) {
    if (const auto* drawn = dynamic_cast<const RenderTexture*>(&texture)) return on(*drawn, 0);
    auto* copy = static_cast<GlTexture*>(texture.deviceCopy.get());
    if (!copy || !copy->isUsable()) {
        texture.deviceCopy = std::make_unique<GlTexture>();
        copy = static_cast<GlTexture*>(texture.deviceCopy.get());
    } else if (texture.changed.left < texture.changed.right) {
        copy->update(texture);
    }
    return *copy;
}

/// 0 samples take it as it is.
GlDevice::GlTarget& GlDevice::on(const RenderTexture& texture, int samples) {
    auto* copy = static_cast<GlTarget*>(texture.deviceCopy.get());
    if (!copy || !copy->isUsable() || copy->width != texture.width() || copy->height != texture.height() ||
        (samples > 0 && copy->samples != samples)) {
        texture.deviceCopy = std::make_unique<GlTarget>(texture, std::max(samples, 1));
        copy = static_cast<GlTarget*>(texture.deviceCopy.get());
        if (instance->target) glBindFramebuffer(GL_FRAMEBUFFER, instance->target->drawnTo());
    }
    return *copy;
}

GlDevice::GlMesh& GlDevice::on(const Mesh& mesh) {
    auto* copy = static_cast<GlMesh*>(mesh.deviceCopy.get());
    if (!copy || !copy->isUsable()) {
        mesh.deviceCopy = std::make_unique<GlMesh>();
        copy = static_cast<GlMesh*>(mesh.deviceCopy.get());
        mesh.isDeviceStale = true;
    }
    glBindVertexArray(copy->arrays);
    if (std::exchange(mesh.isDeviceStale, false)) copy->upload(mesh.shape());
    return *copy;
}

bool GlDevice::prepare(const Material& material) {
    using enum GlShader::Feature;
    GlShader& shader = on(*material.shader());
    const std::vector<std::uint32_t> unlit{0}, lit{0, shadowed, foggy, shadowed | foggy, shadowed | baked};
    for (const std::uint32_t light : shader.isLit ? lit : unlit)
        for (const std::uint32_t form : {plain, clipped, bent})
            if (shader.program(material, light | form).id == 0) return false;
    return true;
}

void GlDevice::begin(const RenderTexture& texture, int samples) {
    target = nullptr;
    target = &on(texture, std::min(samples, mostSamples));
    target->isBlank = false;
    targetTexture = &texture;
    nextColour.reset();
    isToBeCleared = false;
    glBindFramebuffer(GL_FRAMEBUFFER, target->drawnTo());
    glViewport(0, 0, target->width, target->height);
}

void GlDevice::clear(const std::optional<Colour>& colour) {
    if (colour) nextColour = colour;
    isToBeCleared = true;
}

void GlDevice::clearNow() {
    if (!std::exchange(isToBeCleared, false)) return;
    const std::optional<Colour> colour = std::exchange(nextColour, std::nullopt);
    glDepthMask(GL_TRUE);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    if (colour) glClearColor(colour->r * colour->a, colour->g * colour->a, colour->b * colour->a, colour->a);
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (colour ? GL_COLOR_BUFFER_BIT : 0));
}

void GlDevice::draw(const DrawList& list, bool mayWait, const Shader* inPlaceOfAll) {
    const Material* const sky = inPlaceOfAll ? nullptr : skyOf(list);
    std::optional<Lighting> lighting;
    if (isLit(list, inPlaceOfAll) || (sky && on(*sky->shader()).isLit)) {
        lighting.emplace(list);
        drawShadows(*lighting, list);
        light.send(*lighting);
    }
    clearNow();
    if (sky) drawSky(*sky, list);
    drawItems(list, mayWait, inPlaceOfAll, lighting ? &*lighting : nullptr);
}

/// A box around the camera, behind everything.
void GlDevice::drawSky(const Material& sky, const DrawList& list) {
    if (!use(sky, nullptr, GlShader::plain, false)) return;
    useDepth(sky.shader()->source(), true);
    const Camera& camera = list.camera;
    const float size = std::sqrt(std::max(camera.nearPlane, 0.001f) * std::min(camera.farPlane, 1e5f));
    const Matrix toWorld = placement(Vector3(inverse(list.view)[3]), {}, Vector3(size));
    draw({.mesh = &box,
          .material = &sky,
          .toWorld = toWorld,
          .toView = list.toPicture() * toWorld,
          .isMirrored = !list.isReflected()});
}

bool GlDevice::isLit(const DrawList& list, const Shader* inPlaceOfAll) {
    if (inPlaceOfAll) return on(*inPlaceOfAll).isLit;
    const Material* last = nullptr;
    for (const DrawList::Item* item : list.items())
        if (!item->call && std::exchange(last, item->material) != item->material &&
            on(*item->material->shader()).isLit)
            return true;
    return false;
}

void GlDevice::drawShadows(const Lighting& lighting, const DrawList& list) {
    if (lighting.cascades.empty()) return;
    light.beginShadowMap(lighting.shadowMapSize);
    // Else a surface would lie in its own shadow wherever the map is coarser than the picture.
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 4);
    for (const Lighting::Cascade& cascade : lighting.cascades) {
        glViewport(cascade.x, cascade.y, cascade.size, cascade.size);
        drawItems(DrawList(list, lighting.shadowRay, cascade.fit, cascade.toMap), false, &casting, nullptr);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
    glBindFramebuffer(GL_FRAMEBUFFER, target->drawnTo());
    glViewport(0, 0, target->width, target->height);
}

void GlDevice::drawItems(const DrawList& list, bool mayWait, const Shader* inPlaceOfAll,
                         const Lighting* lighting) {
    if (!list.poses().empty()) sendBones(list);
    std::uint32_t light = 0;
    if (lighting && !lighting->cascades.empty()) light |= GlShader::shadowed;
    if (lighting && lighting->block.fog.x != 0) light |= GlShader::foggy;
    const auto featuresOf = [&](const DrawList::Item& item) {
        std::uint32_t features = light;
        if (lighting && item.renderer && item.renderer->lightmapIndex >= 0) features |= GlShader::baked;
        if (item.call && !item.call->clips.empty()) features |= GlShader::clipped;
        if (item.pose >= 0) features |= GlShader::bent;
        return features;
    };
    const bool isCasting = inPlaceOfAll == &casting;
    const DrawList::Item* last = nullptr;
    bool isReady = false;
    for (const DrawList::Item* item : list.items()) {
        // Nothing changes a material in the middle of a list.
        const bool isLikeLast = last && (isCasting || last->material == item->material) &&
                                last->texture == item->texture && !last->call == !item->call &&
                                featuresOf(*last) == featuresOf(*item);
        const bool mustShow = !item->renderer || item->renderer->shownIn + 1 >= pictures;
        const Shader* const other = item->call ? nullptr : inPlaceOfAll;
        if (!isLikeLast || (!isReady && mustShow)) {
            isReady = use(*item->material, item->texture, featuresOf(*item), mayWait && !mustShow, other);
            // In a flat view a widget covers whatever was drawn before it.
            if (isReady)
                useDepth((other ? *other : *item->material->shader()).source(), item->call && list.isFlat());
        }
        last = item;
        if (!isReady || (lighting && !item->call && !useLight(*lighting, *item, mayWait && !mustShow)))
            continue;
        if (isCasting)
            item->material->shader()->source().showsBacks ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
        draw(*item);
        if (item->renderer && !isCasting) item->renderer->shownIn = pictures;
    }
}

/// All at once: a buffer that is filled anew for each model would make the device wait.
void GlDevice::sendBones(const DrawList& list) {
    constexpr std::size_t blockSize = 3 * GlShader::mostBones * sizeof(Vector4);
    const std::size_t step = static_cast<std::size_t>(boneAlignment) / sizeof(Vector4);
    std::vector<Vector4> rows;
    bonePlaces.clear();
    for (const std::vector<Matrix>& pose : list.poses()) {
        rows.resize((rows.size() + step - 1) / step * step);
        bonePlaces.push_back(static_cast<GLintptr>(rows.size() * sizeof(Vector4)));
        for (std::size_t i = 0; i < std::min<std::size_t>(pose.size(), GlShader::mostBones); ++i)
            for (int row = 0; row < 3; ++row)
                rows.push_back({pose[i][0][row], pose[i][1][row], pose[i][2][row], pose[i][3][row]});
    }
    // The last one is shown with a whole block, too.
    glBindBuffer(GL_UNIFORM_BUFFER, bones);
    glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(bonePlaces.back() + blockSize), nullptr,
                 GL_STREAM_DRAW);
    glBufferSubData(GL_UNIFORM_BUFFER, 0, static_cast<GLsizeiptr>(rows.size() * sizeof(Vector4)),
                    rows.data());
}

void GlDevice::draw(const DrawList::Item& item) {
    glUniformMatrix4fv(program->toView, 1, GL_FALSE, glm::value_ptr(item.toView));
    glUniformMatrix4fv(program->toWorld, 1, GL_FALSE, glm::value_ptr(item.toWorld));
    glUniform1f(program->opacity, item.call ? std::min(item.call->alpha, 1.0f) : 1);
    if (item.call && !item.call->clips.empty()) clip(*item.call, item.toWorld);
    if (item.pose >= 0)
        glBindBufferRange(GL_UNIFORM_BUFFER, 0, bones, bonePlaces[static_cast<std::size_t>(item.pose)],
                          3 * GlShader::mostBones * sizeof(Vector4));
    glCullFace(item.isMirrored ? GL_FRONT : GL_BACK);

    on(*item.mesh);
    const Mesh::Shape& shape = item.mesh->shape();
    const std::size_t begin = item.part == 0 ? 0 : shape.parts[item.part - 1];
    const std::size_t end = item.part < shape.parts.size() ? shape.parts[item.part] : shape.triangles.size();
    if (begin < end && end <= shape.triangles.size())
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>((end - begin) / 3 * 3), GL_UNSIGNED_INT,
                       offset(begin * sizeof(std::uint32_t)));
}

bool GlDevice::useLight(const Lighting& lighting, const DrawList::Item& item, bool mayWait) {
    if (program->lighting < 0) return true;
    const auto& maps = lightmaps::all();
    const std::int32_t number = item.renderer ? item.renderer->lightmapIndex : -1;
    std::array<bool, 2> isBaked{};
    if (const auto index = static_cast<std::size_t>(number); number >= 0 && index < maps.size()) {
        const std::array<const Texture*, 2> baked{maps[index].colour.get(), maps[index].shadowMask.get()};
        for (std::size_t i = 0; i < baked.size(); ++i) {
            if (!baked[i] || baked[i]->width() == 0) continue;
            const auto unit = static_cast<GLuint>(GlShader::lightmapUnit) + static_cast<GLuint>(i);
            glActiveTexture(GL_TEXTURE0 + unit);
            if (!send(*baked[i], false, mayWait)) return false;
            on(*baked[i]).bind(*baked[i], false);
            // Smaller levels would mix the parts of one model with those beside them.
            glBindSampler(unit, samplers[0]);
            isBaked[i] = true;
        }
        glUniform4fv(program->lightmapPlace, 1, glm::value_ptr(item.renderer->lightmapPlace));
    }
    const Lighting::Chosen chosen = lighting.on(item);
    glUniform4i(program->lighting, chosen.sun, chosen.hasShadow, isBaked[0], isBaked[1]);
    glUniform4iv(program->furtherLights, 1, chosen.further.data());
    return true;
}

bool GlDevice::use(const Material& material, const Texture* mainTexture, std::uint32_t features, bool mayWait,
                   const Shader* inPlaceOfOwn) {
    const Shader& shader = inPlaceOfOwn ? *inPlaceOfOwn : *material.shader();
    const Shader::Source& look = shader.source();
    program = &on(shader).program(material, features);
    if (!program->id) return false;
    glUseProgram(program->id);

    for (const GlShader::Input& input : program->inputs) {
        const ShaderValue* value = material.own(input.name);
        if (!value) value = shaderGlobals::find(input.name);
        if (!value || value->index() != input.standard->index()) value = input.standard;
        if (const auto* number = std::get_if<float>(value)) {
            glUniform1f(input.location, *number);
        } else if (const auto* vector = std::get_if<Vector4>(value)) {
            glUniform4fv(input.location, 1, glm::value_ptr(*vector));
        } else if (const auto* matrix = std::get_if<Matrix>(value)) {
            glUniformMatrix4fv(input.location, 1, GL_FALSE, glm::value_ptr(*matrix));
        } else {
            const Texture* texture = std::get<Handle<Texture>>(*value).get();
            if (mainTexture && input.name == mainInput) texture = mainTexture;
            // None, and the one that is being drawn to, are white.
            if (!texture || texture == targetTexture || texture->width() == 0) texture = &white;
            glActiveTexture(GL_TEXTURE0 + input.unit);  // also for those that are sent now
            if (!send(*texture, input.isPicture, mayWait)) return false;
            GlTexture& copy = on(*texture);
            copy.bind(*texture, input.isPicture);
            const std::size_t sampler =
                (look.repeats && material.repeats ? repeating : 0) | (texture->hasMipLevels ? withLevels : 0);
            glBindSampler(input.unit, copy.isMixable ? samplers[sampler] : 0);
        }
    }

    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glEnable(GL_BLEND);
    switch (look.blend) {
        case Shader::Blend::none: glDisable(GL_BLEND); break;
        case Shader::Blend::alpha: glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA); break;
        case Shader::Blend::add: glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ONE, GL_ONE_MINUS_SRC_ALPHA); break;
        case Shader::Blend::multiply: glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE); break;
        case Shader::Blend::hidden: glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE); break;
    }
    look.showsBacks ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
    look.drawsOnce ? glEnable(GL_STENCIL_TEST) : glDisable(GL_STENCIL_TEST);
    return true;
}

void GlDevice::useDepth(const Shader::Source& look, bool isCovering) {
    const bool usesDepth = (look.testsDepth || look.writesDepth) && !isCovering;
    usesDepth ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST);
    glDepthFunc(look.testsDepth ? GL_LEQUAL : GL_ALWAYS);
    glDepthMask(look.writesDepth);
}

bool GlDevice::send(const Texture& texture, bool isPicture, bool mayWait) {
    GlTexture& copy = on(texture);
    const bool isLarge = texture.width() * texture.height() > smallTexture;
    while (!copy.isHere(isPicture)) {
        if (mayWait && isLarge && hasSent &&
            sendingSeconds * 1000 >= Quality::getInstance().uploadMilliseconds)
            return false;
        const Clock& clock = Clock::getInstance();
        const double start = clock.realSeconds();
        const bool isWhole = !mayWait || !isLarge || texture.file.empty();
        const auto progress = isWhole ? copy.send(texture, isPicture) : copy.sendSome(texture, isPicture);
        if (progress == GlTexture::Progress::waits) return false;
        sendingSeconds += clock.realSeconds() - start;
        hasSent |= isLarge;
    }
    return true;
}

bool GlDevice::sendTextures(const Material& material) {
    for (const ShaderValues::Entry& property : material.shader()->source().properties) {
        const auto* value = std::get_if<Handle<Texture>>(material.find(property.name));
        if (value && *value && (*value)->width() > 0 &&
            !send(**value, GlShader::isPicture(material.shader()->source(), property), true))
            return false;
    }
    return true;
}

/// Each row of numbers takes a place in the draw call to -1 at one edge of a region and 1 at the other.
void GlDevice::clip(const DrawCall& call, const Matrix& toWorld) {
    std::array<Vector4, 2 * GlShader::mostClips> rows{};
    std::array<Vector2, GlShader::mostClips> sharpness;
    sharpness.fill({1, 1});
    for (std::size_t i = 0; i < std::min<std::size_t>(call.clips.size(), GlShader::mostClips); ++i) {
        const DrawCall::Clip& clip = call.clips[i];
        if (!clip.space) continue;
        const Matrix toRegion = clip.space->toLocal() * toWorld;
        const Vector2 half = Vector2(clip.region.width, clip.region.height) * 0.5f;
        const Vector2 centre = Vector2(clip.region.x, clip.region.y) + half;
        for (int axis = 0; axis < 2; ++axis) {
            const float reach = std::max(half[axis], 1e-6f);
            rows[2 * i + axis] = Vector4(toRegion[0][axis], toRegion[1][axis], toRegion[2][axis],
                                         toRegion[3][axis] - centre[axis]) /
                                 reach;
            sharpness[i][axis] = reach / std::max(clip.softness[axis], 1e-4f);
        }
    }
    glUniform4fv(program->clipRows, static_cast<GLsizei>(rows.size()), glm::value_ptr(rows[0]));
    glUniform2fv(program->clipSharpness, static_cast<GLsizei>(sharpness.size()),
                 glm::value_ptr(sharpness[0]));
}

void GlDevice::finish() {
    clearNow();
    if (target->samples > 1) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, target->sampledFramebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target->framebuffer);
        glBlitFramebuffer(0, 0, target->width, target->height, 0, 0, target->width, target->height,
                          GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    target->plain.areLevelsFresh = false;
    target = nullptr;
    targetTexture = nullptr;
}

void GlDevice::copy(const Texture& source, const Material& material, const RenderTexture& texture) {
    if (!material.shader()) return;
    begin(texture, 0);
    cover(source, material);
    finish();
}

void GlDevice::cover(const Texture& source, const Material& material) {
    clearNow();
    if (!use(material, &source, GlShader::plain, false)) return;
    const Matrix same(1);
    glUniformMatrix4fv(program->toView, 1, GL_FALSE, glm::value_ptr(same));
    glUniformMatrix4fv(program->toWorld, 1, GL_FALSE, glm::value_ptr(same));
    glUniform1f(program->opacity, 1);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    on(rectangle);
    glDrawElements(GL_TRIANGLES, 6, GL_UNSIGNED_INT, nullptr);
}

void GlDevice::copyDepth(const RenderTexture& source, const Texture& target) {
    const GlTarget& from = on(source, 0);
    auto* copy = dynamic_cast<GlDepth*>(target.deviceCopy.get());
    if (!copy || !copy->fits(from.width, from.height)) {
        target.deviceCopy = std::make_unique<GlDepth>(from.width, from.height);
        copy = static_cast<GlDepth*>(target.deviceCopy.get());
    }
    copy->takeFrom(from.drawnTo());
}

bool GlDevice::isBlank(const RenderTexture& texture) {
    return on(texture, 0).isBlank;
}

Image GlDevice::read(const RenderTexture& texture) {
    const GlTarget& copy = on(texture, 0);
    std::vector<std::uint8_t> data(static_cast<std::size_t>(copy.width) * copy.height * 4);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, copy.framebuffer);
    glReadPixels(0, 0, copy.width, copy.height, GL_RGBA, GL_UNSIGNED_BYTE, data.data());
    return divided(copy.width, copy.height, std::move(data));
}

void GlDevice::show(const RenderTexture& picture, int verticalSync) {
    sendingSeconds = 0;
    hasSent = false;
    ++pictures;
    if (!isSeen) {
        // Nobody else holds us back, and the driver would keep more and more frames in memory.
        glFinish();
        return;
    }
    const GlTarget& copy = on(picture, 0);
    int width = 0;
    int height = 0;
    SDL_GL_GetDrawableSize(&window, &width, &height);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, copy.framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, copy.width, copy.height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    if (SDL_GL_GetSwapInterval() != verticalSync) SDL_GL_SetSwapInterval(verticalSync);
    SDL_GL_SwapWindow(&window);
}

}  // namespace engine
