#include "engine/render/gl/GlBackgroundCompiler.h"

#include "engine/core/Error.h"
#include "engine/render/gl/GlDepth.h"
#include "engine/render/gl/GlLight.h"
#include "engine/render/gl/GlMesh.h"
#include "engine/render/gl/GlTarget.h"

#include <SDL.h>

#include <array>
#include <chrono>
#include <ctime>
#include <map>
#include <optional>
#include <tuple>
#include <utility>

namespace engine {
namespace {

/// The processor time of this thread. The real time would be longer if other threads keep the machine busy.
double threadCpuSeconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

/// Draws one triangle with a program, so that the driver compiles it. For this, the class has small textures,
/// meshes and targets of every kind that frames may use together with the program.
class WarmUpRenderer {
public:
    WarmUpRenderer() {
        light.make();
        glGenBuffers(1, &bonesBuffer);
        glBindBuffer(GL_UNIFORM_BUFFER, bonesBuffer);
        glBufferData(GL_UNIFORM_BUFFER, GlShader::bonesBlockBytes, nullptr, GL_STATIC_DRAW);
        glBindBufferBase(GL_UNIFORM_BUFFER, GlShader::bonesBlockBinding, bonesBuffer);
        samplers.make();
        GlShader::setUpContext();
    }

    void draw(const GlBackgroundCompiler::ProgramRequest& request) {
        const GLuint program = GlShader::link(request.programSource);
        if (!program) return;
        glUseProgram(program);
        GlShader::connectSharedUniforms(program);
        const std::array<float, 16> identity{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
        glUniformMatrix4fv(glGetUniformLocation(program, "toClipSpace"), 1, GL_FALSE, identity.data());
        makeTarget(request.pipelineKey);
        for (GLuint unit = 0; const std::string& name : request.textureNames) {
            const GLint location = glGetUniformLocation(program, name.c_str());
            const GlShader::TextureKind& textureKind =
                request.pipelineKey.textures[&name - request.textureNames.data()];
            if (location < 0) continue;
            glUniform1i(location, static_cast<GLint>(unit));
            bindTexture(textureKind, unit++);
        }
        for (GLuint i = 0; i < request.pipelineKey.lightmaps.size(); ++i)
            bindTexture(request.pipelineKey.lightmaps[i], GlShader::lightmapTextureUnit + i);
        bindTarget(request.pipelineKey);
        GlShader::applyState(request.state);
        bindMesh(request.pipelineKey);
        glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_INT, nullptr);
        glFinish();
        glUseProgram(0);
        glDeleteProgram(program);
    }

private:
    void makeTarget(const GlShader::PipelineKey& pipelineKey) {
        light.beginShadowMap(targetSize);
        if (pipelineKey.samples == 0) return;
        auto& target = targets[{pipelineKey.usesRgbaFormat, pipelineKey.depthBits, pipelineKey.samples,
                                pipelineKey.drawsToWindow}];
        if (!target) {
            glActiveTexture(GL_TEXTURE0);  // not the unit of the shadow map, whose texture has to stay bound
            target = std::make_unique<GlTarget>(
                GlTarget::Description{targetSize, targetSize, pipelineKey.usesRgbaFormat,
                                      pipelineKey.depthBits, pipelineKey.samples, pipelineKey.drawsToWindow});
        }
    }

    void bindTarget(const GlShader::PipelineKey& pipelineKey) {
        glViewport(0, 0, targetSize, targetSize);
        if (pipelineKey.samples == 0) return light.beginShadowMap(targetSize);
        glBindFramebuffer(GL_FRAMEBUFFER, targets[{pipelineKey.usesRgbaFormat, pipelineKey.depthBits,
                                                   pipelineKey.samples, pipelineKey.drawsToWindow}]
                                              ->framebufferForDrawing());
    }

    void bindTexture(const GlShader::TextureKind& textureKind, GLuint unit) {
        glActiveTexture(GL_TEXTURE0 + unit);
        if (textureKind.isDepthTexture) {
            glBindTexture(GL_TEXTURE_2D, depthTextureFor(textureKind).plainTexture.name);
            glBindSampler(unit, 0);
            return;
        }
        GLuint& texture = textures[{textureKind.width, textureKind.height, textureKind.hasMipLevels}];
        if (!texture) {
            glGenTextures(1, &texture);
            glBindTexture(GL_TEXTURE_2D, texture);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, textureKind.width, textureKind.height, 0, GL_RGBA,
                         GL_UNSIGNED_BYTE, nullptr);
            if (textureKind.hasMipLevels) glGenerateMipmap(GL_TEXTURE_2D);
        }
        glBindTexture(GL_TEXTURE_2D, texture);
        glBindSampler(unit, samplers.samplerNames[textureKind.samplerIndex]);
    }

    /// Also copies depth into the texture. The driver has an internal shader for this, and compiles it now
    /// instead of delaying a frame later.
    GlDepth& depthTextureFor(const GlShader::TextureKind& textureKind) {
        const GlTarget source({textureKind.width, textureKind.height, true, 24, 1});
        if (!depth || !depth->fits(textureKind.width, textureKind.height))
            depth.emplace(textureKind.width, textureKind.height);
        depth->copyFrom(source.framebufferForDrawing());
        return *depth;
    }

    void bindMesh(const GlShader::PipelineKey& pipelineKey) {
        auto& mesh = meshes[{pipelineKey.hasBones, pipelineKey.hasNormals}];
        if (!mesh) {
            mesh = std::make_unique<GlMesh>();
            Mesh::Shape shape;
            shape.vertices = {{{-1, -1, 0}, {}, {}}, {{0, 1, 0}, {}, {}}, {{1, -1, 0}, {}, {}}};
            shape.triangles = {0, 1, 2};
            if (pipelineKey.hasNormals) shape.lightingData.resize(3);
            if (pipelineKey.hasBones) shape.inverseBindPoses.resize(1);
            mesh->upload(shape);
        }
        glBindVertexArray(mesh->vertexArray);
    }

    static constexpr int targetSize = 4;
    GlLight light;
    GlSamplers samplers;
    GLuint bonesBuffer = 0;
    std::optional<GlDepth> depth;
    std::map<std::tuple<bool, int, int, bool>, std::unique_ptr<GlTarget>> targets;
    std::map<std::tuple<int, int, bool>, GLuint> textures;
    std::map<std::pair<bool, bool>, std::unique_ptr<GlMesh>> meshes;
};

/// Draws with a program until drawing is quick, because the driver then has the program in its cache. If
/// drawing stays slow, the driver has no cache, for example because it has no folder to write to. Then
/// `maxTries` becomes 1, because further tries are useless.
void compileByDrawing(WarmUpRenderer& renderer, const GlBackgroundCompiler::ProgramRequest& request,
                      int& maxTries) {
    constexpr double maxSecondsIfCached = 0.02;
    for (int i = 0; i < maxTries; ++i) {
        const double start = threadCpuSeconds();
        renderer.draw(request);
        if (threadCpuSeconds() - start < maxSecondsIfCached) return;
        std::this_thread::sleep_for(std::chrono::milliseconds(30 << (2 * i)));
    }
    maxTries = 1;
}

}  // namespace

GlBackgroundCompiler::GlBackgroundCompiler() {
    window = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) {
        SDL_DestroyWindow(window);
        throw Error("{}", SDL_GetError());
    }
    SDL_GL_MakeCurrent(window, nullptr);
    thread = std::thread([this] { compileJobs(); });
}

GlBackgroundCompiler::~GlBackgroundCompiler() {
    {
        const std::lock_guard lock(mutex);
        isEnding = true;
    }
    jobsChanged.notify_one();
    thread.join();
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
}

GlBackgroundCompiler::CompletionFlag GlBackgroundCompiler::add(ProgramRequest request) {
    auto isDone = std::make_shared<std::atomic<bool>>(false);
    {
        const std::lock_guard lock(mutex);
        jobs.push_back({std::move(request), isDone});
    }
    jobsChanged.notify_one();
    return isDone;
}

void GlBackgroundCompiler::compileJobs() {
    SDL_GL_MakeCurrent(window, context);
    {
        WarmUpRenderer renderer;
        int maxTries = 4;
        std::unique_lock lock(mutex);
        while (true) {
            jobsChanged.wait(lock, [this] { return isEnding || !jobs.empty(); });
            if (isEnding) break;
            const Job job = std::move(jobs.front());
            jobs.pop_front();
            lock.unlock();
            compileByDrawing(renderer, job.request, maxTries);
            *job.isDone = true;
            lock.lock();
        }
    }
    SDL_GL_MakeCurrent(window, nullptr);
    SDL_TLSCleanup();
}

}  // namespace engine
