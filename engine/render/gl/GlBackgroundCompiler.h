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

    /// A program to compile. `state` and `look` describe the draw calls that will use it.
    struct Part {
        GlShader::Text text;
        GlShader::State state;
        GlShader::Look look;
        std::vector<std::string> textures;  ///< their names in `text`, in the order of look.textures
    };
    /// Becomes true when the program is compiled.
    using Done = std::shared_ptr<const std::atomic<bool>>;
    Done add(Part part);

private:
    struct Job {
        Part part;
        std::shared_ptr<std::atomic<bool>> isDone;
    };
    void work();

    SDL_Window* window = nullptr;
    void* context = nullptr;
    std::mutex mutex;
    std::condition_variable change;
    std::deque<Job> jobs;
    bool isEnding = false;
    std::thread thread;
};

}  // namespace engine
