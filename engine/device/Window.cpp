#include "engine/device/Window.h"

#include "engine/app/Application.h"
#include "engine/core/Error.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"

#include <SDL.h>
#include <dlfcn.h>
#include <link.h>

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {
namespace {

void updateScreenSize(SDL_Window* window) {
    int width = 0;
    int height = 0;
    SDL_GetWindowSizeInPixels(window, &width, &height);
    Screen::getInstance().resize(width, height);
}

/// Converts a position of the mouse, which the window library counts in points from the upper left corner, to
/// pixels from the lower left corner.
Vector2 toPixels(SDL_Window* window, int x, int y) {
    int width = 0;
    int height = 0;
    SDL_GetWindowSize(window, &width, &height);
    const Screen& screen = Screen::getInstance();
    const float pixelsPerPoint = static_cast<float>(screen.width()) / static_cast<float>(std::max(width, 1));
    return {static_cast<float>(x) * pixelsPerPoint, static_cast<float>(height - 1 - y) * pixelsPerPoint};
}

Vector2 toPixels(const SDL_TouchFingerEvent& finger) {
    const Screen& screen = Screen::getInstance();
    return {finger.x * static_cast<float>(screen.width()),
            (1 - finger.y) * static_cast<float>(screen.height())};
}

Key toKey(SDL_Keycode code) {
    return code == SDLK_AC_BACK ? Key::escape : Key(code);  // AC_BACK is Android's back key
}

/// Keeps the libraries that are loaded now until the process ends, because graphics drivers leak memory each
/// time they are unloaded.
void keepLibrariesLoaded() {
    std::vector<std::string> names;
    dl_iterate_phdr(
        [](dl_phdr_info* library, std::size_t, void* names) {
            static_cast<std::vector<std::string>*>(names)->emplace_back(library->dlpi_name);
            return 0;
        },
        &names);
    for (const std::string& name : names)
        if (!name.empty()) dlopen(name.c_str(), RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
}

/// Creates a window for drawing with OpenGL, or a plain window if the driver doesn't support OpenGL.
SDL_Window* createWindow(const Window::Options& options) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    // The window needs colour, depth and stencil buffers, because the game is drawn directly to it.
    for (const SDL_GLattr attribute :
         {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE, SDL_GL_STENCIL_SIZE})
        SDL_GL_SetAttribute(attribute, 8);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    const auto createWithFlags = [&](Uint32 flags) {
        return SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                options.width, options.height,
                                flags | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    };
    SDL_Window* window = createWithFlags(SDL_WINDOW_OPENGL);
    keepLibrariesLoaded();
    return window ? window : createWithFlags(0);
}

/// Shows the phone's keyboard while the player types, and tells the input method where the text is.
void updateTextInput() {
    const std::optional<Rect>& textArea = Input::getInstance().textInputArea;
    if (textArea) {
        const int top = Screen::getInstance().height() - static_cast<int>(textArea->y + textArea->height);
        const SDL_Rect area{static_cast<int>(textArea->x), top, static_cast<int>(textArea->width),
                            static_cast<int>(textArea->height)};
        SDL_SetTextInputRect(&area);
    }
    if (std::exchange(Input::getInstance().needsNewComposition, false)) {
        // The safest way to end the composition is to switch text input off until the next frame. But that
        // would close a keyboard on the screen, so with such a keyboard the composition is only cleared.
        return SDL_HasScreenKeyboardSupport() ? SDL_ClearComposition() : SDL_StopTextInput();
    }
    if (textArea.has_value() == (SDL_IsTextInputActive() == SDL_TRUE)) return;
    textArea ? SDL_StartTextInput() : SDL_StopTextInput();
}

}  // namespace

Window::Window(const Options& options) {
    // Without these hints, a finger would also be reported as a mouse, and the mouse as a finger.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");  // otherwise the back key closes the application
    if (options.isHeadless) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen,dummy");
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_SENSOR) != 0) throw Error("no window: {}", SDL_GetError());

    const std::string_view driver = SDL_GetCurrentVideoDriver();
    const bool isVisible = driver != "offscreen" && driver != "dummy";
    if (isVisible || options.isHeadless) window = createWindow(options);
    if (!window) {
        const std::string reason = isVisible ? SDL_GetError() : "there is no display";
        SDL_Quit();
        throw Error("no window: {}", reason);
    }
    updateScreenSize(window);

    for (int i = 0; i < SDL_NumSensors() && !gyroscope; ++i)
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_GYRO) gyroscope = SDL_SensorOpen(i);
    if (gyroscope) Input::getInstance().gyroscope.isPresent = true;
}

Window::~Window() {
    if (gyroscope) SDL_SensorClose(gyroscope);
    SDL_DestroyWindow(window);
    SDL_Quit();
}

void Window::readEvents() {
    Input& input = Input::getInstance();
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            case SDL_QUIT: Application::getInstance().quit(); break;
            case SDL_WINDOWEVENT:
                // SDL_QUIT is only sent when the last window is closed, but the renderer has a hidden one.
                if (event.window.event == SDL_WINDOWEVENT_CLOSE) Application::getInstance().quit();
                if (event.window.windowID != SDL_GetWindowID(window)) break;
                if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) updateScreenSize(window);
                if (event.window.event == SDL_WINDOWEVENT_MINIMIZED)
                    Application::getInstance().isPaused = true;
                if (event.window.event == SDL_WINDOWEVENT_RESTORED)
                    Application::getInstance().isPaused = false;
                break;
            case SDL_KEYDOWN:
                input.reportKey(toKey(event.key.keysym.sym),
                                event.key.repeat ? Input::KeyChange::repeated : Input::KeyChange::wentDown);
                if (event.key.keysym.sym == SDLK_v && event.key.keysym.mod & (KMOD_CTRL | KMOD_GUI))
                    input.reportTextInput(clipboardText());
                break;
            case SDL_TEXTINPUT: input.reportTextInput(event.text.text); break;
            case SDL_TEXTEDITING: input.composition = event.edit.text; break;
            case SDL_MOUSEMOTION:
                input.reportTouch(Input::mouseFinger, TouchPhase::moved,
                                  toPixels(window, event.motion.x, event.motion.y));
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT)
                    input.reportTouch(
                        Input::mouseFinger,
                        event.type == SDL_MOUSEBUTTONDOWN ? TouchPhase::began : TouchPhase::ended,
                        toPixels(window, event.button.x, event.button.y));
                break;
            case SDL_FINGERDOWN:
                input.reportTouch(event.tfinger.fingerId, TouchPhase::began, toPixels(event.tfinger));
                break;
            case SDL_FINGERMOTION:
                input.reportTouch(event.tfinger.fingerId, TouchPhase::moved, toPixels(event.tfinger));
                break;
            case SDL_FINGERUP:
                input.reportTouch(event.tfinger.fingerId, TouchPhase::ended, toPixels(event.tfinger));
                break;
        }
    }

    updateTextInput();

    if (gyroscope) {
        float rotationRate[3] = {};
        if (input.gyroscope.isOn) SDL_SensorGetData(gyroscope, rotationRate, 3);
        input.gyroscope.rotationRate = {rotationRate[0], rotationRate[1], rotationRate[2]};
    }
    if (Screen::getInstance().neverSleeps == (SDL_IsScreenSaverEnabled() == SDL_TRUE))
        Screen::getInstance().neverSleeps ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

}  // namespace engine
