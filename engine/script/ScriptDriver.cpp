#include "engine/script/ScriptDriver.h"

#include "engine/app/Clock.h"
#include "engine/script/State.h"

namespace engine::script {

void ScriptDriver::onFixedStep() {
    if (driven) driven->findFunction("onFixedStep").call(Clock::getInstance().fixedStep());
}

void ScriptDriver::onUpdate() {
    const Clock& clock = Clock::getInstance();
    if (driven) driven->findFunction("onFrame").call(clock.frameTime(), clock.realFrameTime());
}

void ScriptDriver::onLateUpdate() {
    if (driven) driven->findFunction("onFrameEnd").call();
}

}  // namespace engine::script
