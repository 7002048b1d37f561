#include "engine/script/ScriptDriver.h"

#include "engine/app/Clock.h"
#include "engine/script/State.h"

namespace engine::script {

template <class... Args>
void ScriptDriver::call(ScriptCallback& callback, Args... args) {
    if (!ownState) return;
    try {
        ownState->findFunction(callback.name).call(args...);
    } catch (const ScriptError& error) {
        const double now = realTime();
        if (callback.latestError == error.what() && now < callback.nextReportTime) return;
        callback.latestError = error.what();
        callback.nextReportTime = now + secondsBetweenReports;
        throw;
    }
}

void ScriptDriver::onFixedStep() {
    call(fixedStepCallback, Clock::getInstance().fixedStep());
}

void ScriptDriver::onUpdate() {
    const Clock& clock = Clock::getInstance();
    call(frameCallback, clock.frameTime(), clock.realFrameTime());
}

void ScriptDriver::onLateUpdate() {
    call(frameEndCallback);
}

}  // namespace engine::script
