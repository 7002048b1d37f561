#pragma once

#include <string>

struct SDL_Window;
struct _SDL_Sensor;

namespace engine {

/// The window of the game. Its events are sent to Input, Screen and Application. A headless window works in
/// the same way, but is invisible. There may be only one window at a time. Main thread only.
class Window {
public:
    struct Options {
        std::string title;
        int width = 1280;
        int height = 720;
        bool isHeadless = false;
    };

    /// Throws if there is no display on which the window can be shown.
    explicit Window(const Options& options);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    /// Must be called once a frame, before Input::beginFrame(). Closing the window quits the application.
    void readEvents();

    /// The renderer uses this to create its OpenGL context for the window.
    SDL_Window* handle() const { return window; }

private:
    SDL_Window* window = nullptr;
    _SDL_Sensor* gyroscope = nullptr;
};

}  // namespace engine
