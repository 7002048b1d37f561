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

/// Draws with new programs before a frame does. A driver finishes a program only when something is drawn with
/// it, and compiles it again for other kinds of textures, meshes and targets. That takes longer than a frame,
/// so it is done here first, on another thread and in a context of its own. The driver caches the result,
/// where the frame finds it.
class GlRehearsal {
public:
    /// Throws when it can't have a context. Afterwards no context is current.
    GlRehearsal();
    /// Waits for the program that is being compiled.
    ~GlRehearsal();
    GlRehearsal(const GlRehearsal&) = delete;
    GlRehearsal& operator=(const GlRehearsal&) = delete;

    struct Part {
        GlShader::Text text;
        GlShader::State state;
        GlShader::Look look;
        std::vector<std::string> textures;  ///< names in the text, in the order of look.textures
    };
    /// True once it is done.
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
