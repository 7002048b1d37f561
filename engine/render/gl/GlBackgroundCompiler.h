#pragma once

#include "engine/render/gl/GlShader.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

struct SDL_Window;

namespace engine {

/// Compiles new programs before a frame needs them. A driver finishes compiling a program only when something
/// is drawn with it, and does so again for other kinds of textures, meshes and targets. That takes longer
/// than a frame. So this class first draws with the program on another thread, in an OpenGL context of its
/// own. The driver caches the result, and the frame gets it from that cache.
class GlBackgroundCompiler {
public:
    /// Throws if no second OpenGL context can be created. If one was created, the calling thread has no
    /// current context afterwards.
    GlBackgroundCompiler();
    /// Waits for the program that is being compiled.
    ~GlBackgroundCompiler();
    GlBackgroundCompiler(const GlBackgroundCompiler&) = delete;
    GlBackgroundCompiler& operator=(const GlBackgroundCompiler&) = delete;

    /// A program to compile. `state` and `pipelineKey` describe the draw calls that will use it.
    struct ProgramRequest {
        GlShader::ProgramSource programSource;
        GlShader::State state;
        GlShader::PipelineKey pipelineKey;
        std::vector<std::string>
            textureNames;  ///< their names in `programSource`, in the order of pipelineKey.textures
    };
    /// Becomes true when the program is compiled.
    using CompletionFlag = std::shared_ptr<const std::atomic<bool>>;
    CompletionFlag add(ProgramRequest request);

private:
    struct Job {
        ProgramRequest request;
        std::shared_ptr<std::atomic<bool>> isDone;
    };
    void compileJobs();

    SDL_Window* window = nullptr;
    void* context = nullptr;
    std::mutex mutex;
    std::condition_variable jobsChanged;
    std::deque<Job> jobs;
    bool isEnding = false;
    std::thread thread;
};

}  // namespace engine
