#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Rect.h"

namespace engine {

enum class ScreenOrientation {
    unknown = 0,
    portrait = 1,
    portraitUpsideDown = 2,
    landscapeLeft = 3,
    landscapeRight = 4,
    automatic = 5
};

/// The screen as the game sees it: the window, whose size can change at any time. Main thread only.
class Screen : public Permanent {
public:
    static Screen& getInstance();

    /// The size in pixels. It is never 0, because a minimised window keeps its last size.
    int width() const { return pixelWidth; }
    int height() const { return pixelHeight; }
    /// The part of the screen that isn't covered by a notch, like that for a phone's camera.
    Rect safeArea() const;
    /// `portrait` if the screen is higher than wide, otherwise `landscapeLeft`.
    ScreenOrientation orientation() const;

    /// The window doesn't follow these orientations.
    ScreenOrientation wantedOrientation = ScreenOrientation::automatic;
    struct {
        bool portrait = true;
        bool portraitUpsideDown = true;
        bool landscapeLeft = true;
        bool landscapeRight = true;
    } allowedOrientations;

    /// If true, the device doesn't darken its screen while nobody touches it.
    bool neverSleeps = false;

    /// Called by the window with its new size. If its width or height is 0, the call is ignored.
    void resize(int width, int height);
    /// How many pixels a notch covers at each side of the screen.
    struct Notch {
        int left = 0;
        int right = 0;
        int top = 0;
        int bottom = 0;
    } notch;

private:
    Screen() = default;

    int pixelWidth = 1280;
    int pixelHeight = 720;
};

}  // namespace engine
