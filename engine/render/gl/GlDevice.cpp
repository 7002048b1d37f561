#include "engine/render/gl/GlDevice.h"

#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Quality.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/Renderer.h"
#include "engine/render/gl/GlBackgroundCompiler.h"
#include "engine/render/gl/GlDepth.h"
#include "engine/render/gl/GlTarget.h"
#include "engine/render/light/Lightmaps.h"
#include "engine/render/light/Surroundings.h"
#include "engine/scene/SceneObject.h"

#include <SDL.h>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstddef>
#include <string>
#include <utility>
#include <vector>

namespace engine {
namespace {

const ShaderInputName mainTextureInput("_MainTex");

/// Textures with at most this number of pixels are always sent at once.
constexpr int maxPixelsOfSmallTexture = 256 * 256;

void* bufferOffset(std::size_t bytes) {
    return reinterpret_cast<void*>(bytes);
}

Image unpremultipliedImage(int width, int height, std::vector<std::uint8_t> data) {
    for (std::size_t i = 0; i < data.size(); i += 4)
        for (std::size_t channel = i; channel < i + 3 && data[i + 3] != 0; ++channel)
            data[channel] = static_cast<std::uint8_t>(
                std::min((data[channel] * 255 + data[i + 3] / 2) / data[i + 3], 255));
    return Image(width, height, std::move(data));
}

/// The material of the sky, or null if the camera shows no sky.
const Material* skyOf(const DrawList& list) {
    if (list.isOrthographicView() || list.camera.isOverlay || list.camera.clear != Camera::Clear::sky)
        return nullptr;
    const Handle<Material>& sky = Surroundings::current().sky;
    return sky && sky->shader() ? sky.get() : nullptr;
}

/// The features that a program needs to draw this item.
std::uint32_t featuresOf(const DrawList::Item& item, const Lighting* lighting) {
    std::uint32_t features = GlShader::plain;
    if (item.drawCall && !item.drawCall->clips.empty()) features |= GlShader::clipped;
    if (item.poseIndex >= 0) features |= GlShader::skinned;
    if (lighting && !lighting->cascades.empty()) features |= GlShader::shadowed;
    if (lighting && lighting->uniformBlock.fogParameters.x != 0) features |= GlShader::foggy;
    if (lighting && item.renderer && item.renderer->lightmapIndex >= 0) features |= GlShader::baked;
    return features;
}

Mesh::Shape boxShape() {
    Mesh::Shape shape;
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {-1.0f, 1.0f}) {
            for (const Vector2& corner : {Vector2(-1, -1), Vector2(1, -1), Vector2(1, 1), Vector2(-1, 1)}) {
                Vector3 position;
                position[axis] = side;
                position[(axis + 1) % 3] = corner.x * side;
                position[(axis + 2) % 3] = corner.y;
                shape.vertices.push_back({position, corner * 0.5f + 0.5f, {}});
            }
            shape.addQuadTriangles();
        }
    return shape;
}

}  // namespace

GlDevice::GlDevice(SDL_Window& window)
    : window(window),
      whiteTexture("white", Image(1, 1, {255, 255, 255, 255})),
      shadowCasterShader({.name = "casting",
                          .blend = Shader::Blend::hidden,
                          .fragmentSource = "vec4 shade() { return vec4(1.0); }"}) {
    // Asks the driver to report it if the context gets lost. Not every driver can.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, SDL_GL_CONTEXT_RESET_LOSE_CONTEXT);
    context = SDL_GL_CreateContext(&window);
    if (!context) throw Error("{}", SDL_GetError());
    const auto driverText = [](GLenum property) {
        const auto* found = reinterpret_cast<const char*>(glGetString(property));
        return std::string(found ? found : "");
    };
    DeviceInfo& info = deviceInfo();
    info.graphicsName = driverText(GL_RENDERER);
    info.graphicsType = "OpenGL ES";
    info.graphicsVendor = driverText(GL_VENDOR);
    info.graphicsVersion = driverText(GL_VERSION);
    if (driverText(GL_EXTENSIONS).find("GL_KHR_robustness") != std::string::npos)
        getResetStatus =
            reinterpret_cast<decltype(getResetStatus)>(SDL_GL_GetProcAddress("glGetGraphicsResetStatusKHR"));
    static unsigned deviceCount = 0;
    GlObject::currentDeviceNumber = ++deviceCount;
    frameNumber += 2;
    instance = this;

    isWindowVisible = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
    glGetIntegerv(GL_MAX_SAMPLES, &maxSamples);
    GlShader::setUpContext();
    samplers.make();
    glGetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &uniformBufferAlignment);
    glGenBuffers(1, &bonesBuffer);
    light.make();
    windowTarget.emplace(GlTarget::Description{
        .width = 0, .height = 0, .usesRgbaFormat = true, .depthBits = 24, .samples = 1, .isWindow = true});
    fullScreenRectangle.editShape().addRectangle({-1, -1, 2, 2}, {0, 0, 1, 1});
    skyBox.editShape() = boxShape();
}

GlDevice::~GlDevice() {
    instance = nullptr;
    backgroundCompiler.reset();
    GlObject::currentDeviceNumber = 0;
    SDL_GL_DeleteContext(context);
}

bool GlDevice::isLost() const {
    return SDL_GL_GetCurrentContext() != context || (getResetStatus && getResetStatus() != GL_NO_ERROR);
}

void GlDevice::startBackgroundCompiler() {
    try {
        backgroundCompiler = std::make_unique<GlBackgroundCompiler>();
    } catch (const Error& error) {
        log::warn("graphics: new shaders may hold frames up: {}", error.what());
    }
    SDL_GL_MakeCurrent(&window, context);
}

struct GlDevice::SharedShader : GpuCopy {
    std::shared_ptr<GlShader> shader;
};

GlShader& GlDevice::gpuCopyOf(const Shader& shader) {
    auto* copy = static_cast<SharedShader*>(shader.gpuCopy.get());
    if (copy && copy->shader->isUsable()) return *copy->shader;
    auto newCopy = std::make_unique<SharedShader>();
    std::erase_if(shaders, [](const auto& weakShader) { return weakShader.expired(); });
    for (const auto& weakShader : shaders)
        if (const auto existingShader = weakShader.lock(); existingShader->hasSameSource(shader.source()))
            newCopy->shader = existingShader;
    if (!newCopy->shader) shaders.emplace_back(newCopy->shader = std::make_shared<GlShader>(shader.source()));
    copy = newCopy.get();
    shader.gpuCopy = std::move(newCopy);
    return *copy->shader;
}

GlTexture& GlDevice::gpuCopyOf(const Texture& texture) {
    if (const auto* renderTexture = dynamic_cast<const RenderTexture*>(&texture))
        return gpuCopyOf(*renderTexture, 0);
    auto* copy = static_cast<GlTexture*>(texture.gpuCopy.get());
    if (!copy || !copy->isUsable()) {
        texture.gpuCopy = std::make_unique<GlTexture>();
        copy = static_cast<GlTexture*>(texture.gpuCopy.get());
    } else if (texture.changedArea.left < texture.changedArea.right) {
        copy->update(texture);
    }
    return *copy;
}

/// If `samples` is 0, an existing target is returned whatever its number of samples is.
GlTarget& GlDevice::gpuCopyOf(const RenderTexture& texture, int samples) {
    auto* copy = static_cast<GlTarget*>(texture.gpuCopy.get());
    if (!copy || !copy->isUsable() || copy->width != texture.width() || copy->height != texture.height() ||
        (samples > 0 && copy->description.samples != samples)) {
        instance->state.reset();
        texture.gpuCopy = std::make_unique<GlTarget>(GlTarget::Description{
            texture.width(), texture.height(), texture.format() == RenderTexture::Format::colour,
            texture.depthBits(), std::max(samples, 1)});
        copy = static_cast<GlTarget*>(texture.gpuCopy.get());
        if (instance->target) glBindFramebuffer(GL_FRAMEBUFFER, instance->target->framebufferForDrawing());
    }
    return *copy;
}

GlMesh& GlDevice::gpuCopyOf(const Mesh& mesh) {
    auto* copy = static_cast<GlMesh*>(mesh.gpuCopy.get());
    if (!copy || !copy->isUsable()) {
        mesh.gpuCopy = std::make_unique<GlMesh>();
        copy = static_cast<GlMesh*>(mesh.gpuCopy.get());
        mesh.isGpuCopyStale = true;
    }
    glBindVertexArray(copy->vertexArray);
    if (std::exchange(mesh.isGpuCopyStale, false)) copy->upload(mesh.shape());
    return *copy;
}

bool GlDevice::prepare(const Material& material) {
    using enum GlShader::Feature;
    GlShader& shader = gpuCopyOf(*material.shader());
    // Only the plain variant is compiled here. The background thread compiles the others when they are
    // needed.
    if (backgroundCompiler) return shader.program(shader.variant(material, plain)).id != 0;
    const std::vector<std::uint32_t> unlitFeatures{0},
        litFeatures{0, shadowed, foggy, shadowed | foggy, shadowed | baked};
    for (const std::uint32_t lightFeatures : shader.isLit ? litFeatures : unlitFeatures)
        for (const std::uint32_t geometryFeature : {plain, clipped, skinned})
            if (shader.program(shader.variant(material, lightFeatures | geometryFeature)).id == 0)
                return false;
    return true;
}

void GlDevice::begin(const RenderTexture& texture, int samples) {
    target = nullptr;
    begin(gpuCopyOf(texture, std::min(samples, maxSamples)), &texture);
}

void GlDevice::beginScreen(const RenderTexture& picture, int samples, bool staysReadable) {
    if (isWindowVisible) SDL_GL_GetDrawableSize(&window, &windowTarget->width, &windowTarget->height);
    // If the window has just changed its size, the picture is drawn to a texture, which show() scales.
    if (!isWindowVisible || staysReadable || samples > 1 || windowTarget->width != picture.width() ||
        windowTarget->height != picture.height())
        return begin(picture, samples);
    release(picture);
    begin(*windowTarget, nullptr);
}

void GlDevice::begin(GlTarget& newTarget, const RenderTexture* texture) {
    target = &newTarget;
    target->isBlank = false;
    targetTexture = texture;
    pendingClearColour.reset();
    isClearPending = false;
    glBindFramebuffer(GL_FRAMEBUFFER, target->framebufferForDrawing());
    glViewport(0, 0, target->width, target->height);
}

void GlDevice::clear(const std::optional<Colour>& colour) {
    if (colour) pendingClearColour = colour;
    isClearPending = true;
}

void GlDevice::clearNow() {
    if (!std::exchange(isClearPending, false)) return;
    state.reset();
    const std::optional<Colour> colour = std::exchange(pendingClearColour, std::nullopt);
    glDepthMask(GL_TRUE);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    if (colour) glClearColor(colour->r * colour->a, colour->g * colour->a, colour->b * colour->a, colour->a);
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (colour ? GL_COLOR_BUFFER_BIT : 0));
}

void GlDevice::draw(const DrawList& list, bool mayDeferToLaterFrame, const Shader* overrideShader) {
    const Material* const sky = overrideShader ? nullptr : skyOf(list);
    std::optional<Lighting> lighting;
    if (needsLight(list, overrideShader) || (sky && gpuCopyOf(*sky->shader()).isLit)) {
        lighting.emplace(list);
        isShadowMapMissing = mayDeferToLaterFrame && backgroundCompiler && !lighting->cascades.empty() &&
                             !light.reserveShadowMapMemory(lighting->shadowMapSize);
        if (isShadowMapMissing) {
            isFrameComplete = false;
            lighting->cascades.clear();
        }
        drawShadowMap(*lighting, list, mayDeferToLaterFrame);
        light.upload(*lighting);
    }
    clearNow();
    if (sky) drawSky(*sky, list, mayDeferToLaterFrame);
    drawItems(list, mayDeferToLaterFrame, overrideShader, lighting ? &*lighting : nullptr);
    isShadowMapMissing = false;
}

/// Draws the sky as a box around the camera, behind everything. If the previous frame had a sky, this one has
/// it, too, even if its shader or texture delays the frame.
void GlDevice::drawSky(const Material& sky, const DrawList& list, bool mayDeferToLaterFrame) {
    const Camera& camera = list.camera;
    const float size = std::sqrt(std::max(camera.nearPlane, 0.001f) * std::min(camera.farPlane, 1e5f));
    const Matrix toWorld = composeMatrix(Vector3(inverse(list.viewMatrix)[3]), {}, Vector3(size));
    const DrawList::Item item{.mesh = &skyBox,
                              .material = &sky,
                              .toWorld = toWorld,
                              .toClipSpace = list.viewProjection() * toWorld,
                              .isMirrored = !list.isMirrorView()};
    const bool mustShow = lastFrameWithSky + 1 >= frameNumber;
    if (mayDeferToLaterFrame && !mustShow && !canDrawWithoutDelay(item, *sky.shader(), GlShader::plain, true))
        return;
    if (!useProgram(sky, *sky.shader(), gpuCopyOf(*sky.shader()).variant(sky, GlShader::plain), nullptr,
                    false))
        return;
    applyState(GlShader::stateOf(sky.shader()->source(), true));
    draw(item);
    lastFrameWithSky = frameNumber;
}

bool GlDevice::needsLight(const DrawList& list, const Shader* overrideShader) {
    if (overrideShader) return gpuCopyOf(*overrideShader).isLit;
    const Material* previousMaterial = nullptr;
    for (const DrawList::Item* item : list.items())
        if (!item->drawCall && std::exchange(previousMaterial, item->material) != item->material &&
            gpuCopyOf(*item->material->shader()).isLit)
            return true;
    return false;
}

void GlDevice::drawShadowMap(const Lighting& lighting, const DrawList& list, bool mayDeferToLaterFrame) {
    if (lighting.cascades.empty()) return;
    light.beginShadowMap(lighting.shadowMapSize);
    state.reset();
    // Without this offset, a surface would cast a shadow on itself where the shadow map is coarser than the
    // picture.
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 4);
    for (const Lighting::Cascade& cascade : lighting.cascades) {
        glViewport(cascade.x, cascade.y, cascade.size, cascade.size);
        drawShadowCasters(
            DrawList(list, lighting.shadowVector, cascade.cullingMatrix, cascade.worldToShadowMap),
            mayDeferToLaterFrame);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
    glBindFramebuffer(GL_FRAMEBUFFER, target->framebufferForDrawing());
    glViewport(0, 0, target->width, target->height);
}

/// Draws all models of the list with the same shader, which reads no values of their materials.
void GlDevice::drawShadowCasters(const DrawList& list, bool mayDeferToLaterFrame) {
    if (!list.poses().empty()) uploadBones(list);
    GlShader::State renderState = GlShader::stateOf(shadowCasterShader.source(), false);
    std::optional<std::uint32_t> currentFeatures;  // of the program in use
    bool isProgramReady = false;
    for (const DrawList::Item* item : list.items()) {
        const std::uint32_t features = featuresOf(*item, nullptr);
        if (currentFeatures != features) {
            if (mayDeferToLaterFrame && !canDrawWithoutDelay(*item, shadowCasterShader, features, false))
                continue;
            currentFeatures = features;
            isProgramReady = useProgram(*item->material, shadowCasterShader,
                                        variantFor(*item, shadowCasterShader, features, mayDeferToLaterFrame),
                                        nullptr, mayDeferToLaterFrame);
        }
        if (!isProgramReady) continue;
        renderState.showsBacks = item->material->shader()->source().showsBacks;
        applyState(renderState);
        draw(*item);
    }
}

void GlDevice::drawItems(const DrawList& list, bool mayDeferToLaterFrame, const Shader* overrideShader,
                         const Lighting* lighting) {
    if (!list.poses().empty()) uploadBones(list);
    currentLightmapIndex = -1;
    // Setting up a program takes longer than drawing, and items that follow each other often need the same
    // setup. So the program is set up again only if something differs from the previous item. Comparing the
    // pointers is enough, because no material changes while a list is drawn.
    struct ProgramSetup {
        const Material* material = nullptr;
        const Texture* texture = nullptr;
        std::uint32_t features = 0;
        bool isWidget = false;
        bool ignoresDepth = false;

        bool operator==(const ProgramSetup&) const = default;
    };
    ProgramSetup currentSetup;
    bool isProgramReady = false;
    for (const DrawList::Item* item : list.items()) {
        const Shader& shader =
            item->drawCall || !overrideShader ? *item->material->shader() : *overrideShader;
        const ProgramSetup neededSetup{
            .material = item->material,
            .texture = item->texture,
            .features = featuresOf(*item, lighting),
            .isWidget = item->drawCall != nullptr,
            // In an orthographic view, a widget covers whatever was drawn before it.
            .ignoresDepth =
                item->drawCall && (list.isOrthographicView() || item->drawCall->isDrawnOverModels)};

        // Only a model that wasn't in the previous frame may be left out. Widgets are always drawn.
        const bool mayBeLeftOut =
            mayDeferToLaterFrame && item->renderer && item->renderer->lastShownFrame + 1 < frameNumber;
        if (mayBeLeftOut && !canDrawWithoutDelay(*item, shader, neededSetup.features, false)) continue;

        // The setup fails if a texture isn't ready, and the item is left out. If the next item needs the same
        // setup but must not be left out, the setup is repeated, and sends the texture at once.
        if (currentSetup != neededSetup || (!isProgramReady && !mayBeLeftOut)) {
            currentSetup = neededSetup;
            isProgramReady = useProgram(*item->material, shader,
                                        variantFor(*item, shader, neededSetup.features, mayDeferToLaterFrame),
                                        item->texture, mayBeLeftOut);
            if (isProgramReady) applyState(GlShader::stateOf(shader.source(), neededSetup.ignoresDepth));
        }
        if (!isProgramReady) continue;
        if (lighting && !item->drawCall && !applyLighting(*lighting, *item, mayBeLeftOut)) continue;

        draw(*item);
        if (item->renderer) item->renderer->lastShownFrame = frameNumber;
    }
}

/// Whether the driver has compiled everything that this item needs. Each frame accepts only one new program,
/// because fetching it from the driver's cache takes some time, too.
bool GlDevice::canDrawWithoutDelay(const DrawList::Item& item, const Shader& shader, std::uint32_t features,
                                   bool ignoresDepth) {
    if (!backgroundCompiler) return true;
    // gpuCopyOf() may bind a texture. So this selects a texture unit that no program reads.
    glActiveTexture(GL_TEXTURE0 + GlShader::spareTextureUnit);
    GlShader& gpuShader = gpuCopyOf(shader);
    const auto textureKindOf = [&](const Texture& texture, std::size_t samplerIndex) {
        const auto sizeCategoryOf = [](int side) {
            return side == 1 ? 1 : std::has_single_bit(static_cast<unsigned>(side)) ? 4 : 3;
        };
        if (const auto* depth = dynamic_cast<const GlDepth*>(&gpuCopyOf(texture)))
            return GlShader::TextureKind{.width = sizeCategoryOf(depth->width),
                                         .height = sizeCategoryOf(depth->height),
                                         .isDepthTexture = true};
        return GlShader::TextureKind{
            .width = sizeCategoryOf(texture.width()),
            .height = sizeCategoryOf(texture.height()),
            .hasMipLevels = texture.hasMipmaps && std::max(texture.width(), texture.height()) > 1,
            .samplerIndex = samplerIndex};
    };
    const bool isForShadowMap = &shader == &shadowCasterShader;
    GlShader::PipelineKey pipelineKey{.variant = gpuShader.variant(*item.material, features),
                                      .ignoresDepth = ignoresDepth,
                                      .hasBones = !item.mesh->shape().inverseBindPoses.empty(),
                                      .hasNormals = !item.mesh->shape().lightingData.empty(),
                                      .usesRgbaFormat = target->description.usesRgbaFormat,
                                      .depthBits = target->description.depthBits,
                                      .samples = isForShadowMap ? 0 : target->description.samples,
                                      .drawsToWindow = !isForShadowMap && target->description.isWindow};
    std::vector<std::string> textureNames;
    for (const ShaderValues::Entry& property : shader.source().properties) {
        if (!std::holds_alternative<Handle<Texture>>(property.value)) continue;
        const Texture& texture = textureFor(*item.material, property.name, property.value, item.texture);
        pipelineKey.textures.push_back(
            textureKindOf(texture, samplerIndexFor(texture, shader, *item.material)));
        textureNames.push_back(gpuShader.uniformName(property));
    }
    if (features & GlShader::baked)
        for (std::size_t i = 0; i < pipelineKey.lightmaps.size(); ++i)
            pipelineKey.lightmaps[i] = textureKindOf(lightmapFor(item, i), 0);
    const auto [requestedProgram, isNew] = gpuShader.requestedPrograms.try_emplace(pipelineKey);
    if (isNew)
        requestedProgram->second = backgroundCompiler->add({gpuShader.sourceFor(pipelineKey.variant),
                                                            GlShader::stateOf(shader.source(), ignoresDepth),
                                                            pipelineKey, std::move(textureNames)});
    if (!requestedProgram->second) return true;
    isFrameComplete = false;
    if (!*requestedProgram->second || isShadowMapMissing || std::exchange(hasNewProgram, true)) return false;
    requestedProgram->second = nullptr;
    return true;
}

/// If light, fog or keywords change while a model is visible, it needs another variant of its shader. With
/// `mayDeferToLaterFrame`, it keeps the old one until the new one is compiled.
std::uint64_t GlDevice::variantFor(const DrawList::Item& item, const Shader& shader, std::uint32_t features,
                                   bool mayDeferToLaterFrame) {
    GlShader& gpuShader = gpuCopyOf(shader);
    const std::uint64_t neededVariant = gpuShader.variant(*item.material, features);
    if (!mayDeferToLaterFrame || !backgroundCompiler || !item.renderer) return neededVariant;
    constexpr std::uint32_t modelFeatures = GlShader::clipped | GlShader::skinned | GlShader::baked;
    const auto shownVariant =
        gpuShader.shownVariants.try_emplace(features & modelFeatures, neededVariant).first;
    if (gpuShader.isCompiled(neededVariant) || !gpuShader.isCompiled(shownVariant->second) ||
        canDrawWithoutDelay(item, shader, features, false))
        shownVariant->second = neededVariant;
    return shownVariant->second;
}

/// Sends the bones of all models at once. If the buffer were filled again for each model, the device would
/// have to wait.
void GlDevice::uploadBones(const DrawList& list) {
    const std::size_t rowsPerAlignment = static_cast<std::size_t>(uniformBufferAlignment) / sizeof(Vector4);
    std::vector<Vector4> rows;
    poseOffsets.clear();
    for (const std::vector<Matrix>& pose : list.poses()) {
        rows.resize((rows.size() + rowsPerAlignment - 1) / rowsPerAlignment * rowsPerAlignment);
        poseOffsets.push_back(static_cast<GLintptr>(rows.size() * sizeof(Vector4)));
        for (std::size_t i = 0; i < std::min<std::size_t>(pose.size(), GlShader::maxBones); ++i)
            for (int row = 0; row < 3; ++row)
                rows.push_back({pose[i][0][row], pose[i][1][row], pose[i][2][row], pose[i][3][row]});
    }
    // Each pose is bound as a block for the largest number of bones. So after the start of the last pose, the
    // buffer needs the size of a whole block.
    glBindBuffer(GL_UNIFORM_BUFFER, bonesBuffer);
    glBufferData(GL_UNIFORM_BUFFER, poseOffsets.back() + GlShader::bonesBlockBytes, nullptr, GL_STREAM_DRAW);
    glBufferSubData(GL_UNIFORM_BUFFER, 0, static_cast<GLsizeiptr>(rows.size() * sizeof(Vector4)),
                    rows.data());
}

void GlDevice::draw(const DrawList::Item& item) {
    glUniformMatrix4fv(program->toClipSpace, 1, GL_FALSE, glm::value_ptr(item.toClipSpace));
    if (program->toWorld >= 0)
        glUniformMatrix4fv(program->toWorld, 1, GL_FALSE, glm::value_ptr(item.toWorld));
    if (item.drawCall) glUniform1f(program->opacity, std::min(item.drawCall->alpha, 1.0f));
    if (item.drawCall && !item.drawCall->clips.empty()) applyClipRegions(*item.drawCall, item.toWorld);
    if (item.poseIndex >= 0)
        glBindBufferRange(GL_UNIFORM_BUFFER, 0, bonesBuffer,
                          poseOffsets[static_cast<std::size_t>(item.poseIndex)], GlShader::bonesBlockBytes);
    if (const GLenum faceToCull = item.isMirrored ? GL_FRONT : GL_BACK; faceToCull != culledFace)
        glCullFace(culledFace = faceToCull);

    gpuCopyOf(*item.mesh);
    const Mesh::Shape& shape = item.mesh->shape();
    const std::size_t begin = item.partIndex == 0 ? 0 : shape.partStarts[item.partIndex - 1];
    const std::size_t end =
        item.partIndex < shape.partStarts.size() ? shape.partStarts[item.partIndex] : shape.triangles.size();
    if (begin < end && end <= shape.triangles.size())
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>((end - begin) / 3 * 3), GL_UNSIGNED_INT,
                       bufferOffset(begin * sizeof(std::uint32_t)));
}

/// The lightmap of this item: its colours if `kind` is 0, its shadow mask if `kind` is 1. White if there is
/// none.
const Texture& GlDevice::lightmapFor(const DrawList::Item& item, std::size_t kind) const {
    const auto& maps = lightmaps::all();
    const auto index = static_cast<std::size_t>(item.renderer->lightmapIndex);
    if (index >= maps.size()) return whiteTexture;
    const Texture* const map = (kind == 0 ? maps[index].colour : maps[index].shadowMask).get();
    return map && map->width() > 0 ? *map : whiteTexture;
}

bool GlDevice::applyLighting(const Lighting& lighting, const DrawList::Item& item,
                             bool mayDeferToLaterFrame) {
    if (program->lighting < 0) return true;
    const int lightmapIndex = item.renderer ? item.renderer->lightmapIndex : -1;
    if (lightmapIndex >= 0 && lightmapIndex != currentLightmapIndex) {
        currentLightmapIndex = -1;
        for (std::size_t i = 0; i < hasLightmapTexture.size(); ++i) {
            const Texture& map = lightmapFor(item, i);
            const auto unit = static_cast<GLuint>(GlShader::lightmapTextureUnit) + static_cast<GLuint>(i);
            glActiveTexture(GL_TEXTURE0 + unit);
            if (!uploadTexture(map, false, mayDeferToLaterFrame)) return false;
            gpuCopyOf(map).bind(map, false);
            // This sampler reads no mip levels, because they mix the part of one model with those beside it.
            glBindSampler(unit, samplers.samplerNames[0]);
            hasLightmapTexture[i] = &map != &whiteTexture;
        }
        currentLightmapIndex = lightmapIndex;
    }
    if (lightmapIndex >= 0)
        glUniform4fv(program->lightmapRegion, 1, glm::value_ptr(item.renderer->lightmapRegion));
    const Lighting::ModelLights modelLights = lighting.lightsFor(item);
    glUniform4i(program->lighting, modelLights.sunIndex, modelLights.receivesShadows,
                lightmapIndex >= 0 && hasLightmapTexture[0], lightmapIndex >= 0 && hasLightmapTexture[1]);
    glUniform4iv(program->furtherLights, 1, modelLights.furtherLights.data());
    return true;
}

bool GlDevice::useProgram(const Material& material, const Shader& shader, std::uint64_t variant,
                          const Texture* mainTexture, bool mayDeferToLaterFrame) {
    program = &gpuCopyOf(shader).program(variant);
    if (!program->id) return false;
    glUseProgram(program->id);
    glUniform1f(program->opacity, 1);

    for (const GlShader::Input& input : program->inputs) {
        const ShaderValue* const value = &valueFor(material, input.name, *input.defaultValue);
        if (const auto* number = std::get_if<float>(value)) {
            glUniform1f(input.location, *number);
        } else if (const auto* vector = std::get_if<Vector4>(value)) {
            glUniform4fv(input.location, 1, glm::value_ptr(*vector));
        } else if (const auto* matrix = std::get_if<Matrix>(value)) {
            glUniformMatrix4fv(input.location, 1, GL_FALSE, glm::value_ptr(*matrix));
        } else {
            const Texture& texture = textureFor(material, input.name, *input.defaultValue, mainTexture);
            glActiveTexture(GL_TEXTURE0 +
                            input.unit);  // needed here, because uploadTexture() may bind the texture
            if (!uploadTexture(texture, input.isPremultiplied, mayDeferToLaterFrame)) return false;
            GlTexture& copy = gpuCopyOf(texture);
            copy.bind(texture, input.isPremultiplied);
            glBindSampler(input.unit, copy.isFilterable
                                          ? samplers.samplerNames[samplerIndexFor(texture, shader, material)]
                                          : 0);
        }
    }
    return true;
}

/// Does nothing if the state is the same as before, because each call to the driver takes time.
void GlDevice::applyState(const GlShader::State& newState) {
    if (state != newState) GlShader::applyState(newState);
    state = newState;
}

const ShaderValue& GlDevice::valueFor(const Material& material, ShaderInputName name,
                                      const ShaderValue& defaultValue) {
    const ShaderValue* value = material.ownValue(name);
    if (!value) value = shaderGlobals::find(name);
    return value && value->index() == defaultValue.index() ? *value : defaultValue;
}

/// The texture that the shader reads for this property. It is white if there is none, or if the device is
/// drawing into that texture now.
const Texture& GlDevice::textureFor(const Material& material, ShaderInputName name,
                                    const ShaderValue& defaultValue, const Texture* mainTexture) const {
    const Texture* texture = std::get<Handle<Texture>>(valueFor(material, name, defaultValue)).get();
    if (mainTexture && name == mainTextureInput) texture = mainTexture;
    return !texture || texture == targetTexture || texture->width() == 0 ? whiteTexture : *texture;
}

std::size_t GlDevice::samplerIndexFor(const Texture& texture, const Shader& shader,
                                      const Material& material) {
    return (shader.source().repeatsTextures && material.repeatsTextures ? GlSamplers::repeating : 0) |
           (texture.hasMipmaps ? GlSamplers::withMipLevels : 0);
}

bool GlDevice::uploadTexture(const Texture& texture, bool isPremultiplied, bool mayDeferToLaterFrame) {
    GlTexture& copy = gpuCopyOf(texture);
    const bool isLarge = texture.width() * texture.height() > maxPixelsOfSmallTexture;
    while (!copy.isUploaded(isPremultiplied)) {
        if (mayDeferToLaterFrame && isLarge && hasUploadedLargeTexture &&
            textureUploadSeconds * 1000 >= Quality::getInstance().uploadMilliseconds)
            return isFrameComplete = false;
        const Clock& clock = Clock::getInstance();
        const double start = clock.realSeconds();
        const bool uploadsWholeTexture = !mayDeferToLaterFrame || !isLarge || texture.encodedImage.empty();
        const auto progress = uploadsWholeTexture ? copy.uploadWholeTexture(texture, isPremultiplied)
                                                  : copy.uploadNextRows(texture, isPremultiplied);
        if (progress == GlTexture::Progress::waiting) return isFrameComplete = false;
        textureUploadSeconds += clock.realSeconds() - start;
        hasUploadedLargeTexture |= isLarge;
    }
    return true;
}

bool GlDevice::uploadTextures(const Material& material) {
    for (const ShaderValues::Entry& property : material.shader()->source().properties) {
        const auto* value = std::get_if<Handle<Texture>>(material.find(property.name));
        if (value && *value && (*value)->width() > 0 &&
            !uploadTexture(**value, GlShader::isPremultiplied(material.shader()->source(), property), true))
            return false;
    }
    return true;
}

/// Each entry of `rows` turns a position in the draw call into a number: -1 at one edge of a region, 1 at the
/// opposite edge.
void GlDevice::applyClipRegions(const DrawCall& drawCall, const Matrix& toWorld) {
    std::array<Vector4, 2 * GlShader::maxClipRegions> rows{};
    std::array<Vector2, GlShader::maxClipRegions> edgeSharpness;
    edgeSharpness.fill({1, 1});
    for (std::size_t i = 0; i < std::min<std::size_t>(drawCall.clips.size(), GlShader::maxClipRegions); ++i) {
        const DrawCall::Clip& clip = drawCall.clips[i];
        if (!clip.coordinateSpace) continue;
        const Matrix toRegion = clip.coordinateSpace->worldToLocalMatrix() * toWorld;
        const Vector2 halfSize = Vector2(clip.region.width, clip.region.height) * 0.5f;
        const Vector2 centre = Vector2(clip.region.x, clip.region.y) + halfSize;
        for (int axis = 0; axis < 2; ++axis) {
            const float halfLength = std::max(halfSize[axis], 1e-6f);
            rows[2 * i + axis] = Vector4(toRegion[0][axis], toRegion[1][axis], toRegion[2][axis],
                                         toRegion[3][axis] - centre[axis]) /
                                 halfLength;
            edgeSharpness[i][axis] = halfLength / std::max(clip.softness[axis], 1e-4f);
        }
    }
    glUniform4fv(program->clipRows, static_cast<GLsizei>(rows.size()), glm::value_ptr(rows[0]));
    glUniform2fv(program->clipSharpness, static_cast<GLsizei>(edgeSharpness.size()),
                 glm::value_ptr(edgeSharpness[0]));
}

void GlDevice::finish(bool keepsDepth) {
    clearNow();
    if (target->description.samples > 1) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, target->multisampledFramebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target->framebuffer);
        glBlitFramebuffer(0, 0, target->width, target->height, 0, 0, target->width, target->height,
                          GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    const GLenum depth = GL_DEPTH_STENCIL_ATTACHMENT;
    if (!keepsDepth && !target->description.isWindow) glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 1, &depth);
    target->plainTexture.areMipLevelsUpToDate = false;
    target = nullptr;
    targetTexture = nullptr;
}

void GlDevice::copy(const Texture& source, const Material& material, const RenderTexture& destination) {
    if (!material.shader()) return;
    begin(destination, 0);
    fillTarget(source, material);
    finish();
}

void GlDevice::fillTarget(const Texture& source, const Material& material) {
    clearNow();
    if (dryRunResult) {
        const DrawList::Item item{.mesh = &fullScreenRectangle,
                                  .material = &material,
                                  .texture = &source,
                                  .toWorld = {},
                                  .toClipSpace = {}};
        dryRunResult = canDrawWithoutDelay(item, *material.shader(), GlShader::plain, true) && *dryRunResult;
        return;
    }
    if (!useProgram(material, *material.shader(),
                    gpuCopyOf(*material.shader()).variant(material, GlShader::plain), &source, false))
        return;
    const Matrix identity(1);
    glUniformMatrix4fv(program->toClipSpace, 1, GL_FALSE, glm::value_ptr(identity));
    glUniformMatrix4fv(program->toWorld, 1, GL_FALSE, glm::value_ptr(identity));
    applyState(GlShader::State{.blend = Shader::Blend::none, .showsBacks = true, .ignoresDepth = true});
    gpuCopyOf(fullScreenRectangle);
    glDrawElements(GL_TRIANGLES, 6, GL_UNSIGNED_INT, nullptr);
}

void GlDevice::copyDepth(const RenderTexture& source, const Texture& destination) {
    const GlTarget& sourceTarget = gpuCopyOf(source, 0);
    auto* copy = dynamic_cast<GlDepth*>(destination.gpuCopy.get());
    if (!copy || !copy->fits(sourceTarget.width, sourceTarget.height)) {
        destination.gpuCopy = std::make_unique<GlDepth>(sourceTarget.width, sourceTarget.height);
        copy = static_cast<GlDepth*>(destination.gpuCopy.get());
    }
    if (!dryRunResult) copy->copyFrom(sourceTarget.framebufferForDrawing());
    state.reset();
}

bool GlDevice::isBlank(const RenderTexture& texture) {
    return gpuCopyOf(texture, 0).isBlank;
}

Image GlDevice::read(const RenderTexture& texture) {
    const GlTarget& copy = gpuCopyOf(texture, 0);
    std::vector<std::uint8_t> data(static_cast<std::size_t>(copy.width) * copy.height * 4);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, copy.framebuffer);
    glReadPixels(0, 0, copy.width, copy.height, GL_RGBA, GL_UNSIGNED_BYTE, data.data());
    return unpremultipliedImage(copy.width, copy.height, std::move(data));
}

void GlDevice::show(const RenderTexture& picture, int verticalSync) {
    textureUploadSeconds = 0;
    hasUploadedLargeTexture = hasNewProgram = false;
    wasLastFrameComplete = std::exchange(isFrameComplete, true);
    ++frameNumber;
    if (!isWindowVisible) {
        // Without a visible window, nothing else waits for the device, and the driver would keep more and
        // more frames in memory.
        glFinish();
        return;
    }
    if (picture.gpuCopy) {
        const GlTarget& copy = gpuCopyOf(picture, 0);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, copy.framebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, copy.width, copy.height, 0, 0, windowTarget->width, windowTarget->height,
                          GL_COLOR_BUFFER_BIT, GL_LINEAR);
    }
    if (SDL_GL_GetSwapInterval() != verticalSync) SDL_GL_SetSwapInterval(verticalSync);
    SDL_GL_SwapWindow(&window);
}

}  // namespace engine
