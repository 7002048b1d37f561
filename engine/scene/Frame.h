#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <array>
#include <vector>

namespace engine {

/// Where in a frame other folders do their part, in this order. README.md shows the whole frame.
enum class Moment {
    arrivals,   ///< finished loads and answers
    fixedStep,  ///< after each fixed step of the components
    tweens,     ///< after the updates and the routines
    animation,  ///< before the late updates
    timelines,  ///< they have the last word over animators
    layout,     ///< what is drawn flat gets its places and triangles
    drawing,
    end,  ///< then destroyed objects go
    count
};

/// Runs the game frame by frame. The program's loop calls run(); a test does the same after turning the
/// clock.
class Frame : public Permanent {
public:
    static Frame& getInstance();

    void run();

    /// Calls this in every frame from now on. Those of one moment run in the order in which they were added;
    /// a failing one is logged, and the others go on.
    void at(Moment moment, VoidCallback part);
    void remove(Moment moment, const VoidCallback& part);

private:
    Frame() = default;
    void callParts(Moment moment);

    std::array<std::vector<VoidCallback>, static_cast<std::size_t>(Moment::count)> parts;
    bool wasPaused = false;
    bool wasQuit = false;
};

}  // namespace engine
