#include "engine/script/ScriptDriver.h"

#include "engine/app/Clock.h"
#include "engine/script/State.h"

namespace engine::script {

template <class... Args>
void ScriptDriver::call(Step& step, Args... args) {
    if (!driven) return;
    try {
        driven->findFunction(step.name).call(args...);
    } catch (const ScriptError& error) {
        const double now = realTime();
        if (step.failure == error.what() && now < step.nextReportTime) return;
        step.failure = error.what();
        step.nextReportTime = now + secondsBetweenReports;
        throw;
    }
}

void ScriptDriver::onFixedStep() {
    call(fixedStep, Clock::getInstance().fixedStep());
}

void ScriptDriver::onUpdate() {
    const Clock& clock = Clock::getInstance();
    call(frame, clock.frameTime(), clock.realFrameTime());
}

void ScriptDriver::onLateUpdate() {
    call(frameEnd);
}

}  // namespace engine::script
