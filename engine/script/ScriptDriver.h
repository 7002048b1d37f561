#pragma once

#include "engine/scene/Component.h"

#include <string>

namespace engine::script {

class State;

/// Calls the scripts in every frame: their global functions "onFrame" (frame time, unscaled frame time),
/// "onFrameEnd" after all updates, and "onFixedStep" (its length), if they exist. Without a live state it
/// does nothing.
///
/// Most failures repeat in every frame, so the same one is reported only every 10 seconds.
class ScriptDriver : public Component {
public:
    void state(const State* newState) { driven = newState; }

protected:
    void onFixedStep() override;
    void onUpdate() override;
    void onLateUpdate() override;

private:
    struct Step {
        const char* name;
        std::string failure = {};  ///< the latest that was reported
        double nextReport = 0;     ///< real time from which it is reported again
    };
    template <class... Args>
    void call(Step& step, Args... args);

    static constexpr double secondsBetweenReports = 10;

    const State* driven = nullptr;  // outlives the scenes
    Step fixedStep{"onFixedStep"};
    Step frame{"onFrame"};
    Step frameEnd{"onFrameEnd"};
};

}  // namespace engine::script
