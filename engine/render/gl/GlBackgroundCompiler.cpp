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
        glGenBuffers(1, &bones);
        glBindBuffer(GL_UNIFORM_BUFFER, bones);
        glBufferData(GL_UNIFORM_BUFFER, GlShader::bonesBlockBytes, nullptr, GL_STATIC_DRAW);
        glBindBufferBase(GL_UNIFORM_BUFFER, GlShader::bonesBlockBinding, bones);
        samplers.make();
        GlShader::setUpContext();
    }

    void draw(const GlBackgroundCompiler::Part& part) {
        const GLuint program = GlShader::link(part.text);
        if (!program) return;
        glUseProgram(program);
        GlShader::connectSharedUniforms(program);
        const std::array<float, 16> same{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
        glUniformMatrix4fv(glGetUniformLocation(program, "toView"), 1, GL_FALSE, same.data());
        makeTarget(part.look);
        for (GLuint unit = 0; const std::string& name : part.textures) {
            const GLint location = glGetUniformLocation(program, name.c_str());
            const GlShader::TextureKind& look = part.look.textures[&name - part.textures.data()];
            if (location < 0) continue;
            glUniform1i(location, static_cast<GLint>(unit));
            use(look, unit++);
        }
        for (GLuint i = 0; i < part.look.lightmaps.size(); ++i)
            use(part.look.lightmaps[i], GlShader::lightmapTextureUnit + i);
        bindTarget(part.look);
        GlShader::use(part.state);
        bindMesh(part.look);
        glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_INT, nullptr);
        glFinish();
        glUseProgram(0);
        glDeleteProgram(program);
    }

private:
    void makeTarget(const GlShader::Look& look) {
        light.beginShadowMap(side);
        if (look.samples == 0) return;
        auto& target = targets[{look.usesRgbaFormat, look.depthBits, look.samples, look.drawsToWindow}];
        if (!target) {
            glActiveTexture(GL_TEXTURE0);  // not the unit of the shadow map, whose texture has to stay bound
            target = std::make_unique<GlTarget>(GlTarget::Form{
                side, side, look.usesRgbaFormat, look.depthBits, look.samples, look.drawsToWindow});
        }
    }

    void bindTarget(const GlShader::Look& look) {
        glViewport(0, 0, side, side);
        if (look.samples == 0) return light.beginShadowMap(side);
        glBindFramebuffer(GL_FRAMEBUFFER,
                          targets[{look.usesRgbaFormat, look.depthBits, look.samples, look.drawsToWindow}]
                              ->framebufferForDrawing());
    }

    void use(const GlShader::TextureKind& look, GLuint unit) {
        glActiveTexture(GL_TEXTURE0 + unit);
        if (look.isDepthTexture) {
            glBindTexture(GL_TEXTURE_2D, depthTextureFor(look).plain.name);
            glBindSampler(unit, 0);
            return;
        }
        GLuint& texture = textures[{look.width, look.height, look.hasMipLevels}];
        if (!texture) {
            glGenTextures(1, &texture);
            glBindTexture(GL_TEXTURE_2D, texture);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, look.width, look.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                         nullptr);
            if (look.hasMipLevels) glGenerateMipmap(GL_TEXTURE_2D);
        }
        glBindTexture(GL_TEXTURE_2D, texture);
        glBindSampler(unit, samplers.all[look.samplerIndex]);
    }

    /// Also copies depth into the texture. The driver has an internal shader for this, and compiles it now
    /// instead of delaying a frame later.
    GlDepth& depthTextureFor(const GlShader::TextureKind& look) {
        const GlTarget source({look.width, look.height, true, 24, 1});
        if (!depth || !depth->fits(look.width, look.height)) depth.emplace(look.width, look.height);
        depth->copyFrom(source.framebufferForDrawing());
        return *depth;
    }

    void bindMesh(const GlShader::Look& look) {
        auto& mesh = meshes[{look.hasBones, look.hasNormals}];
        if (!mesh) {
            mesh = std::make_unique<GlMesh>();
            Mesh::Shape shape;
            shape.vertices = {{{-1, -1, 0}, {}, {}}, {{0, 1, 0}, {}, {}}, {{1, -1, 0}, {}, {}}};
            shape.triangles = {0, 1, 2};
            if (look.hasNormals) shape.surfaces.resize(3);
            if (look.hasBones) shape.inverseBindPoses.resize(1);
            mesh->upload(shape);
        }
        glBindVertexArray(mesh->arrays);
    }

    static constexpr int side = 4;
    GlLight light;
    GlSamplers samplers;
    GLuint bones = 0;
    std::optional<GlDepth> depth;
    std::map<std::tuple<bool, int, int, bool>, std::unique_ptr<GlTarget>> targets;
    std::map<std::tuple<int, int, bool>, GLuint> textures;
    std::map<std::pair<bool, bool>, std::unique_ptr<GlMesh>> meshes;
};

/// Draws with a program until drawing is quick, because the driver then has the program in its cache. If
/// drawing stays slow, the driver has no cache, for example because it has no folder to write to. Then
/// `maxTries` becomes 1, because further tries are useless.
void compileByDrawing(WarmUpRenderer& stage, const GlBackgroundCompiler::Part& part, int& maxTries) {
    constexpr double maxSecondsIfCached = 0.02;
    for (int i = 0; i < maxTries; ++i) {
        const double start = threadCpuSeconds();
        stage.draw(part);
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
    thread = std::thread([this] { work(); });
}

GlBackgroundCompiler::~GlBackgroundCompiler() {
    {
        const std::lock_guard lock(mutex);
        isEnding = true;
    }
    change.notify_one();
    thread.join();
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
}

GlBackgroundCompiler::Done GlBackgroundCompiler::add(Part part) {
    auto isDone = std::make_shared<std::atomic<bool>>(false);
    {
        const std::lock_guard lock(mutex);
        jobs.push_back({std::move(part), isDone});
    }
    change.notify_one();
    return isDone;
}

void GlBackgroundCompiler::work() {
    SDL_GL_MakeCurrent(window, context);
    {
        WarmUpRenderer stage;
        int maxTries = 4;
        std::unique_lock lock(mutex);
        while (true) {
            change.wait(lock, [this] { return isEnding || !jobs.empty(); });
            if (isEnding) break;
            const Job job = std::move(jobs.front());
            jobs.pop_front();
            lock.unlock();
            compileByDrawing(stage, job.part, maxTries);
            *job.isDone = true;
            lock.lock();
        }
    }
    SDL_GL_MakeCurrent(window, nullptr);
    SDL_TLSCleanup();
}

}  // namespace engine
