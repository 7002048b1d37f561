#include "engine/app/Clock.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {

void bindClock(const script::Module& module) {
    module.bindClass<Clock>("Clock")
        .function<&Clock::getInstance>("getInstance")
        .getter<&Clock::realSeconds>("realTime")
        .getter<&Clock::gameSeconds>("gameTime")
        .getter<&Clock::frameTime>("frameTime")
        .getter<&Clock::realFrameTime>("realFrameTime")
        .getter<[](const Clock& clock) { return static_cast<double>(clock.frameCount()); }>("frameCount")
        .getter<&Clock::fixedStep>("fixedStep")
        .getter<&Clock::gameSecondsAtFixedStep>("fixedTime")
        .property<float, &Clock::timeScale, &Clock::timeScale>("timeScale");
}

}  // namespace engine
