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

    /// In pixels and never 0: a minimised window keeps its last size.
    int width() const { return pixelWidth; }
    int height() const { return pixelHeight; }
    /// The part that no notch covers.
    Rect safeArea() const;
    /// From the shape: portrait, or landscapeLeft.
    ScreenOrientation orientation() const;

    /// The orientation that the game asks for. A desktop only stores it.
    ScreenOrientation wantedOrientation = ScreenOrientation::automatic;
    struct {
        bool portrait = true;
        bool portraitUpsideDown = true;
        bool landscapeLeft = true;
        bool landscapeRight = true;
    } allowedOrientations;

    /// The device doesn't darken while nobody touches it.
    bool neverSleeps = false;

    /// Called by the window. A size with a 0 in it is ignored.
    void resize(int width, int height);
    /// Pixels covered at each side.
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
