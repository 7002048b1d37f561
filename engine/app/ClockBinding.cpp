#include "engine/app/Clock.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {

void bindClock(const script::Module& module) {
    module.bindClass<Clock>("Clock")
        .function<&Clock::getInstance>("getInstance")
        .readOnlyBy<&Clock::realSeconds>("realTime")
        .readOnlyBy<&Clock::gameSeconds>("gameTime")
        .readOnlyBy<&Clock::frameTime>("frameTime")
        .readOnlyBy<&Clock::realFrameTime>("realFrameTime")
        .readOnlyBy<[](const Clock& clock) { return static_cast<double>(clock.frameCount()); }>("frameCount")
        .readOnlyBy<&Clock::fixedStep>("fixedStep")
        .readOnlyBy<&Clock::fixedSeconds>("fixedTime")
        .property<float, &Clock::timeScale, &Clock::timeScale>("timeScale");
}

}  // namespace engine
