#include "engine/render/gl/GlDevice.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/RenderTexture.h"
#include "engine/scene/SceneObject.h"

#include <SDL.h>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace engine {
namespace {

const ShaderName mainInput("_MainTex");

void* offset(std::size_t bytes) {
    return reinterpret_cast<void*>(bytes);
}

/// Colours multiplied by their opacity, as everything lies on the device.
std::vector<std::uint8_t> multiplied(const Image& image, int left, int bottom, int width, int height) {
    std::vector<std::uint8_t> result(static_cast<std::size_t>(width) * height * 4);
    std::uint8_t* to = result.data();
    for (int row = 0; row < height; ++row) {
        const std::uint8_t* from =
            image.data().data() + (static_cast<std::size_t>(bottom + row) * image.width() + left) * 4;
        for (int i = 0; i < width; ++i, from += 4, to += 4) {
            for (int channel = 0; channel < 3; ++channel)
                to[channel] = static_cast<std::uint8_t>((from[channel] * from[3] + 127) / 255);
            to[3] = from[3];
        }
    }
    return result;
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

void setSampler(GLuint sampler, GLint edge, GLint smaller) {
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, edge);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, edge);
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, smaller);
    glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
}

}  // namespace

struct GlDevice::GlTexture : GlObject {
    GLuint texture = 0;
    int width = 0;
    int height = 0;
    bool areMipLevelsFresh = false;

    GlTexture() { glGenTextures(1, &texture); }
    ~GlTexture() override {
        if (isUsable()) glDeleteTextures(1, &texture);
    }
    void upload(const Texture& source) {
        glBindTexture(GL_TEXTURE_2D, texture);
        const Image& image = source.image();
        Texture::Area& changed = source.changed;
        if (width != image.width() || height != image.height()) {
            width = image.width();
            height = image.height();
            GLint longest = 0;
            glGetIntegerv(GL_MAX_TEXTURE_SIZE, &longest);
            if (std::max(width, height) > longest)
                log::warn("texture '{}': {} x {} is too large for this graphics device, so it stays black",
                          source.name(), width, height);
            const auto pixels = multiplied(image, 0, 0, width, height);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                         pixels.data());
        } else {
            const int columns = changed.right - changed.left, rows = changed.top - changed.bottom;
            const auto pixels = multiplied(image, changed.left, changed.bottom, columns, rows);
            glTexSubImage2D(GL_TEXTURE_2D, 0, changed.left, changed.bottom, columns, rows, GL_RGBA,
                            GL_UNSIGNED_BYTE, pixels.data());
        }
        changed = {};
        if (!source.file.empty()) source.picture = {};
        areMipLevelsFresh = false;
    }
};

/// A texture that can be drawn to. With several samples for each pixel, drawing goes to a second picture that
/// is boiled down to the texture at the end.
struct GlDevice::GlTarget : GlTexture {
    GLuint framebuffer = 0;
    GLuint sampledFramebuffer = 0;
    GLuint sampledColour = 0;
    GLuint depth = 0;
    int samples = 1;

    GlTarget(const RenderTexture& source, int samples) : samples(samples) {
        width = source.width();
        height = source.height();
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
        if (samples > 1) {
            glGenFramebuffers(1, &sampledFramebuffer);
            glBindFramebuffer(GL_FRAMEBUFFER, sampledFramebuffer);
            sampledColour = addBuffer(GL_RGBA8, GL_COLOR_ATTACHMENT0);
        }
        if (source.depthBits() > 0)
            depth = addBuffer(source.depthBits() > 16 ? GL_DEPTH_COMPONENT24 : GL_DEPTH_COMPONENT16,
                              GL_DEPTH_ATTACHMENT);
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
    std::array<GLuint, 3> buffers{};  ///< vertices, triangles, weights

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
    }
    ~GlMesh() override {
        if (!isUsable()) return;
        glDeleteVertexArrays(1, &arrays);
        glDeleteBuffers(buffers.size(), buffers.data());
    }
    void upload(const Mesh::Shape& shape) {
        fill(GL_ARRAY_BUFFER, buffers[0], shape.vertices);
        fill(GL_ELEMENT_ARRAY_BUFFER, buffers[1], checkedTriangles(shape));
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

GlDevice::GlDevice(SDL_Window& window) : window(window) {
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
    instance = this;

    isSeen = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
    glGetIntegerv(GL_MAX_SAMPLES, &mostSamples);
    glFrontFace(GL_CW);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glGenTextures(1, &white);
    glBindTexture(GL_TEXTURE_2D, white);
    const std::uint32_t pixel = ~0u;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &pixel);
    glGenSamplers(samplers.size(), samplers.data());
    setSampler(samplers[0], GL_CLAMP_TO_EDGE, GL_LINEAR);
    setSampler(samplers[1], GL_REPEAT, GL_LINEAR);
    setSampler(samplers[2], GL_REPEAT, GL_LINEAR_MIPMAP_LINEAR);
    glGenBuffers(1, &bones);
    rectangle.change().addRectangle({-1, -1, 2, 2}, {0, 0, 1, 1});
}

GlDevice::~GlDevice() {
    instance = nullptr;
    GlObject::currentDevice = 0;
    SDL_GL_DeleteContext(context);
}

bool GlDevice::isLost() const {
    return resetStatus && resetStatus() != GL_NO_ERROR;
}

GlShader& GlDevice::on(const Shader& shader) {
    auto* copy = static_cast<GlShader*>(shader.deviceCopy.get());
    if (!copy || !copy->isUsable()) {
        shader.deviceCopy = std::make_unique<GlShader>(shader.source());
        copy = static_cast<GlShader*>(shader.deviceCopy.get());
    }
    return *copy;
}

GlDevice::GlTexture& GlDevice::on(const Texture& texture) {
    if (const auto* drawn = dynamic_cast<const RenderTexture*>(&texture)) return on(*drawn, 0);
    auto* copy = static_cast<GlTexture*>(texture.deviceCopy.get());
    const bool isNew = !copy || !copy->isUsable();
    if (isNew) {
        texture.deviceCopy = std::make_unique<GlTexture>();
        copy = static_cast<GlTexture*>(texture.deviceCopy.get());
    }
    if (isNew || texture.changed.left < texture.changed.right) copy->upload(texture);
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
    for (const auto feature : {GlShader::plain, GlShader::clipped, GlShader::bent})
        if (on(*material.shader()).program(material, feature).id == 0) return false;
    return true;
}

void GlDevice::begin(const RenderTexture& texture, int samples) {
    target = nullptr;
    target = &on(texture, std::min(samples, mostSamples));
    targetTexture = &texture;
    glBindFramebuffer(GL_FRAMEBUFFER, target->drawnTo());
    glViewport(0, 0, target->width, target->height);
}

void GlDevice::clear(const std::optional<Colour>& colour) {
    glDepthMask(GL_TRUE);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    if (colour) glClearColor(colour->r * colour->a, colour->g * colour->a, colour->b * colour->a, colour->a);
    glClear(colour ? GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT : GL_DEPTH_BUFFER_BIT);
}

void GlDevice::draw(const DrawList& list) {
    const auto featuresOf = [](const DrawList::Item& item) {
        std::uint32_t features = GlShader::plain;
        if (item.call && !item.call->clips.empty()) features |= GlShader::clipped;
        if (!item.bones.empty()) features |= GlShader::bent;
        return features;
    };
    const DrawList::Item* last = nullptr;
    for (const DrawList::Item* item : list.items()) {
        // Nothing changes a material in the middle of a list.
        if (!last || last->material != item->material || last->texture != item->texture ||
            featuresOf(*last) != featuresOf(*item))
            use(*item->material, item->texture, featuresOf(*item));
        last = item;
        if (program->id) draw(*item, list.isFlat());
    }
}

void GlDevice::draw(const DrawList::Item& item, bool isFlat) {
    const Shader::Source& look = item.material->shader()->source();

    glUniformMatrix4fv(program->toView, 1, GL_FALSE, glm::value_ptr(item.toView));
    glUniformMatrix4fv(program->toWorld, 1, GL_FALSE, glm::value_ptr(item.toWorld));
    glUniform1f(program->opacity, item.call ? std::min(item.call->alpha, 1.0f) : 1);
    if (item.call && !item.call->clips.empty()) clip(*item.call, item.toWorld);
    if (!item.bones.empty()) {
        std::vector<Vector4> rows;
        for (const Matrix& bone : item.bones)
            for (int row = 0; row < 3 && rows.size() < 3 * GlShader::mostBones; ++row)
                rows.push_back({bone[0][row], bone[1][row], bone[2][row], bone[3][row]});
        rows.resize(3 * GlShader::mostBones);
        glBindBufferBase(GL_UNIFORM_BUFFER, 0, bones);
        glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(rows.size() * sizeof(Vector4)), rows.data(),
                     GL_STREAM_DRAW);
    }

    // In a flat view a widget covers whatever was drawn before it.
    const bool usesDepth = (look.testsDepth || look.writesDepth) && !(item.call && isFlat);
    usesDepth ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST);
    glDepthFunc(look.testsDepth ? GL_LEQUAL : GL_ALWAYS);
    glDepthMask(look.writesDepth);
    look.showsBacks ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
    // A mirrored object shows its triangles the other way round.
    const bool isMirrored =
        glm::determinant(glm::mat3(item.bones.empty() ? item.toWorld : item.bones[0])) < 0;
    glCullFace(isMirrored ? GL_FRONT : GL_BACK);

    on(*item.mesh);
    const Mesh::Shape& shape = item.mesh->shape();
    const std::size_t begin = item.part == 0 ? 0 : shape.parts[item.part - 1];
    const std::size_t end = item.part < shape.parts.size() ? shape.parts[item.part] : shape.triangles.size();
    if (begin < end && end <= shape.triangles.size())
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>((end - begin) / 3 * 3), GL_UNSIGNED_INT,
                       offset(begin * sizeof(std::uint32_t)));
}

/// Sets up all that comes from the material.
void GlDevice::use(const Material& material, const Texture* mainTexture, std::uint32_t features) {
    const Shader& shader = *material.shader();
    program = &on(shader).program(material, features);
    if (!program->id) return;
    glUseProgram(program->id);

    for (const GlShader::Input& input : program->inputs) {
        const ShaderValue* value = material.values.find(input.name);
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
            bind(input.unit, texture, shader.source().repeats);
        }
    }

    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glEnable(GL_BLEND);
    switch (shader.source().blend) {
        case Shader::Blend::none: glDisable(GL_BLEND); break;
        case Shader::Blend::alpha: glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA); break;
        case Shader::Blend::add: glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ONE, GL_ONE_MINUS_SRC_ALPHA); break;
        case Shader::Blend::multiply: glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE); break;
        case Shader::Blend::hidden: glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE); break;
    }
}

/// None, and the one that is being drawn to, are white.
void GlDevice::bind(GLint unit, const Texture* texture, bool repeats) {
    glActiveTexture(GL_TEXTURE0 + unit);
    if (!texture || texture == targetTexture || texture->width() == 0) {
        glBindTexture(GL_TEXTURE_2D, white);
        glBindSampler(unit, samplers[0]);
        return;
    }
    GlTexture& copy = on(*texture);
    glBindTexture(GL_TEXTURE_2D, copy.texture);
    const bool usesMipLevels = repeats && texture->hasMipLevels;
    if (usesMipLevels && !std::exchange(copy.areMipLevelsFresh, true)) glGenerateMipmap(GL_TEXTURE_2D);
    glBindSampler(unit, samplers[repeats ? 1 + usesMipLevels : 0]);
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
    if (target->samples > 1) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, target->sampledFramebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target->framebuffer);
        glBlitFramebuffer(0, 0, target->width, target->height, 0, 0, target->width, target->height,
                          GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    target->areMipLevelsFresh = false;
    target = nullptr;
    targetTexture = nullptr;
}

void GlDevice::copy(const Texture& source, const Material& material, const RenderTexture& texture) {
    if (!material.shader()) return;
    begin(texture, 0);
    use(material, &source, GlShader::plain);
    if (program->id) {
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
    finish();
}

Image GlDevice::read(const RenderTexture& texture) {
    const GlTarget& copy = on(texture, 0);
    std::vector<std::uint8_t> data(static_cast<std::size_t>(copy.width) * copy.height * 4);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, copy.framebuffer);
    glReadPixels(0, 0, copy.width, copy.height, GL_RGBA, GL_UNSIGNED_BYTE, data.data());
    return divided(copy.width, copy.height, std::move(data));
}

void GlDevice::show(const RenderTexture& picture, int verticalSync) {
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
