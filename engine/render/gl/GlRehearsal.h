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

/// Draws with new programs before a frame does. A driver compiles one for good only when something is drawn
/// with it, and anew for other kinds of textures, meshes and targets. That takes longer than a frame, so it
/// happens here first, on another thread in a context of its own: the driver keeps the result for itself, and
/// finds it when the frame comes.
class GlRehearsal {
public:
    /// Leaves no context current. Throws when there is none to be had.
    GlRehearsal();
    /// Waits for the program that is being compiled.
    ~GlRehearsal();
    GlRehearsal(const GlRehearsal&) = delete;
    GlRehearsal& operator=(const GlRehearsal&) = delete;

    struct Part {
        GlShader::Text text;
        GlShader::State state;
        GlShader::Look look;
        std::vector<std::string> textures;  ///< what the text calls them, in the order of the look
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
