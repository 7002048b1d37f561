#pragma once

#include "engine/core/Callback.h"
#include "engine/scene/Routine.h"

#include <memory>
#include <vector>

namespace engine {

class Component;

/// Everything that components let run or come later. Inside this folder only.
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
        std::shared_ptr<Routine::State> routine;  ///< none once it has ended
    };
    struct Delayed {
        const Component* owner;
        double start;           ///< in game time, of the wait for the next call
        float delay;            ///< from then on
        float interval;         ///< below 0: only once
        VoidCallback function;  ///< none once it is over
    };

    void advance(const Running& routine);

    std::vector<Running> running;
    std::vector<Delayed> delayed;
};

}  // namespace engine
