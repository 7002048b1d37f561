#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <array>
#include <vector>

namespace engine {

/// The moments of a frame, in this order. Frame::addCallback() adds a function that is called at one of them.
/// README.md shows the whole frame.
enum class FrameMoment {
    externalInput,  ///< after the tasks that were posted to the main thread
    fixedStep,      ///< after onFixedStep() of all components, in each fixed step
    tweens,         ///< after onUpdate() and the routines
    animation,      ///< before onLateUpdate()
    timelines,      ///< after the animators, because timelines override them
    layout,         ///< the user interface gets its positions and triangles
    drawing,
    end,  ///< the last moment; destroyed objects are freed after it
    count
};

/// Runs the game frame by frame. The program's loop calls run(); tests call it after they have advanced the
/// clock.
class Frame : public Permanent {
public:
    static Frame& getInstance();

    void run();

    /// Calls `callback` in every frame from now on. The functions of one moment are called in the order in
    /// which they were added. If one of them throws, that is logged, and the others are still called.
    void addCallback(FrameMoment moment, VoidCallback callback);
    void removeCallback(FrameMoment moment, const VoidCallback& callback);

private:
    Frame() = default;
    void callFunctionsAt(FrameMoment moment);

    std::array<std::vector<VoidCallback>, static_cast<std::size_t>(FrameMoment::count)> callbacks;
    bool wasPaused = false;
    bool hasCalledOnQuit = false;
};

}  // namespace engine
