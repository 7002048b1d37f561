#pragma once

#include "engine/core/Callback.h"
#include "engine/scene/Routine.h"

#include <memory>
#include <vector>

namespace engine {

class Component;

/// Runs the routines and delayed calls of all components. Include this header only from engine/scene.
class Routines {
public:
    static Routines& getInstance();

    Routine run(Component& owner, Routine routine);
    void callLater(Component& owner, float delay, float interval, VoidCallback function);
    void cancel(const VoidCallback& function);
    void endRoutinesAndCalls(const Component& owner);

    /// Frame::run() calls these two functions in each frame, after all onUpdate().
    void continueRoutines();
    void runDelayedCalls();

private:
    struct RunningRoutine {
        Component* owner;
        std::shared_ptr<Routine::State> routine;
    };
    struct DelayedCall {
        const Component* owner;
        double startTime;       ///< game time from which `delay` counts
        float delay;            ///< seconds from `startTime` to the next call
        float interval;         ///< seconds between two calls; below 0 if there is only one call
        VoidCallback function;  ///< empty after the last call, and after cancel()
    };

    void advance(const RunningRoutine& entry);

    std::vector<RunningRoutine> runningRoutines;
    std::vector<DelayedCall> delayedCalls;
};

}  // namespace engine
