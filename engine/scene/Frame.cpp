#include "engine/scene/Frame.h"

#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/input/Input.h"
#include "engine/scene/ComponentSteps.h"
#include "engine/scene/Routines.h"

#include <algorithm>
#include <utility>

namespace engine {

Frame& Frame::getInstance() {
    static Frame& instance = *new Frame;
    return instance;
}

void Frame::run() {
    Clock& clock = Clock::getInstance();
    Input& input = Input::getInstance();
    ComponentSteps& components = ComponentSteps::getInstance();
    Routines& routines = Routines::getInstance();

    clock.beginFrame();
    input.beginFrame();

    log::deliver();
    mainThread::runPostedTasks();
    callFunctionsAt(FrameMoment::arrivals);

    components.startNewComponents();
    const bool isPaused = Application::getInstance().isPaused;
    if (std::exchange(wasPaused, isPaused) != isPaused) isPaused ? components.pause() : components.resume();

    while (clock.beginFixedStep()) {
        components.fixedStep();
        callFunctionsAt(FrameMoment::fixedStep);
    }
    components.update();
    routines.continueRoutines();
    routines.runDelayedCalls();
    callFunctionsAt(FrameMoment::tweens);
    callFunctionsAt(FrameMoment::animation);
    callFunctionsAt(FrameMoment::timelines);
    components.lateUpdate();

    for (const Key key : input.keyPresses()) components.updateDeveloperWindows(key);
    components.updateDeveloperWindows(std::nullopt);

    callFunctionsAt(FrameMoment::layout);
    callFunctionsAt(FrameMoment::drawing);
    callFunctionsAt(FrameMoment::end);

    const auto quitIfRequested = [&] {
        if (Application::getInstance().isQuitting() && !std::exchange(hasCalledOnQuit, true))
            components.quit();
    };
    quitIfRequested();
    components.freeDestroyed();
    quitIfRequested();  // an onDestroyed() may have asked the game to quit, and this may be the last frame
}

void Frame::at(FrameMoment moment, VoidCallback part) {
    parts[static_cast<std::size_t>(moment)].push_back(std::move(part));
}

void Frame::remove(FrameMoment moment, const VoidCallback& part) {
    std::erase(parts[static_cast<std::size_t>(moment)], part);
}

void Frame::callFunctionsAt(FrameMoment moment) {
    // Loops over a copy, because the called functions may add and remove functions.
    for (const VoidCallback& part : std::vector(parts[static_cast<std::size_t>(moment)]))
        guarded("frame", part);
}

}  // namespace engine
