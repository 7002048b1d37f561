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
    timelines,  ///< after the animators, because timelines override them
    layout,     ///< the user interface gets its positions and triangles
    drawing,
    end,  ///< the last one; then destroyed objects are freed
    count
};

/// Runs the game frame by frame. The program's loop calls run(); tests call it after moving the clock on.
class Frame : public Permanent {
public:
    static Frame& getInstance();

    void run();

    /// Calls `part` in every frame from now on. The parts of one moment run in the order in which they were
    /// added. What one of them throws is logged, and the others go on.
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
