#pragma once

#include "engine/core/Callback.h"
#include "engine/scene/Routine.h"

#include <memory>
#include <vector>

namespace engine {

class Component;

/// Runs the routines and delayed calls of all components. Inside this folder only.
class Routines {
public:
    static Routines& getInstance();

    Routine run(Component& owner, Routine routine);
    void callLater(Component& owner, float delay, float interval, VoidCallback function);
    void cancel(const VoidCallback& function);
    void endAllOf(const Component& owner);

    /// In each frame, after the updates.
    void goOn();
    void callDelayed();

private:
    struct Running {
        Component* owner;
        std::shared_ptr<Routine::State> routine;
    };
    struct Delayed {
        const Component* owner;
        double start;           ///< game time from which `delay` counts
        float delay;            ///< seconds until the next call
        float interval;         ///< below 0: only once
        VoidCallback function;  ///< empty after the last call, or when it was cancelled
    };

    void advance(const Running& routine);

    std::vector<Running> running;
    std::vector<Delayed> delayed;
};

}  // namespace engine
