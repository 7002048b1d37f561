#pragma once

#include <string>

struct SDL_Window;
struct _SDL_Sensor;

namespace engine {

/// The window with the game. Its events go to Input, Screen and Application. A headless window works in the
/// same way, but is invisible. One at a time; main thread only.
class Window {
public:
    struct Options {
        std::string title;
        int width = 1280;
        int height = 720;
        bool isHeadless = false;
    };

    /// Throws when there is no display to show it on.
    explicit Window(const Options& options);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    /// Once a frame, before Input::beginFrame(). Closing the window quits the application.
    void readEvents();

    /// For the renderer, which makes its context on it.
    SDL_Window* handle() const { return window; }

private:
    SDL_Window* window = nullptr;
    _SDL_Sensor* gyroscope = nullptr;
};

}  // namespace engine
