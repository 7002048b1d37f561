#pragma once

#include "engine/scene/Component.h"

#include <string>

namespace engine::script {

class State;

/// Calls global functions of the scripts, if they exist. In every frame these are "onFrame" with the frame
/// time and the unscaled frame time, and "onFrameEnd" after all updates. In every fixed step it is
/// "onFixedStep" with the length of the step. Without a live script state nothing is called.
///
/// Most errors of a script repeat in every frame, so the same one is reported only every 10 seconds.
class ScriptDriver : public Component {
public:
    void state(const State* newState) { ownState = newState; }

protected:
    void onFixedStep() override;
    void onUpdate() override;
    void onLateUpdate() override;

private:
    struct ScriptCallback {
        const char* name;
        std::string latestError = {};  ///< the latest reported error
        double nextReportTime = 0;     ///< the realTime() from which the same error is reported again
    };
    template <class... Args>
    void call(ScriptCallback& callback, Args... args);

    static constexpr double secondsBetweenReports = 10;

    const State* ownState = nullptr;  // a plain pointer, since the State lives longer than all scenes
    ScriptCallback fixedStepCallback{"onFixedStep"};
    ScriptCallback frameCallback{"onFrame"};
    ScriptCallback frameEndCallback{"onFrameEnd"};
};

}  // namespace engine::script
