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
    ComponentSteps& componentSteps = ComponentSteps::getInstance();
    Routines& routines = Routines::getInstance();

    clock.beginFrame();
    input.beginFrame();

    log::deliverPendingLines();
    mainThread::runPostedTasks();
    callFunctionsAt(FrameMoment::externalInput);

    componentSteps.startNewComponents();
    const bool isPaused = Application::getInstance().isPaused;
    if (std::exchange(wasPaused, isPaused) != isPaused)
        isPaused ? componentSteps.pause() : componentSteps.resume();

    while (clock.beginFixedStep()) {
        componentSteps.fixedStep();
        callFunctionsAt(FrameMoment::fixedStep);
    }
    componentSteps.update();
    routines.continueRoutines();
    routines.runDelayedCalls();
    callFunctionsAt(FrameMoment::tweens);
    callFunctionsAt(FrameMoment::animation);
    callFunctionsAt(FrameMoment::timelines);
    componentSteps.lateUpdate();

    for (const Key key : input.keyPresses()) componentSteps.updateDeveloperWindows(key);
    componentSteps.updateDeveloperWindows(std::nullopt);

    callFunctionsAt(FrameMoment::layout);
    callFunctionsAt(FrameMoment::drawing);
    callFunctionsAt(FrameMoment::end);

    const auto quitIfRequested = [&] {
        if (Application::getInstance().isQuitting() && !std::exchange(hasCalledOnQuit, true))
            componentSteps.quit();
    };
    quitIfRequested();
    componentSteps.freeDestroyed();
    quitIfRequested();  // an onDestroyed() may have asked the game to quit, and this may be the last frame
}

void Frame::addCallback(FrameMoment moment, VoidCallback callback) {
    callbacks[static_cast<std::size_t>(moment)].push_back(std::move(callback));
}

void Frame::removeCallback(FrameMoment moment, const VoidCallback& callback) {
    std::erase(callbacks[static_cast<std::size_t>(moment)], callback);
}

void Frame::callFunctionsAt(FrameMoment moment) {
    // Loops over a copy, because the called functions may add and remove functions.
    for (const VoidCallback& callback : std::vector(callbacks[static_cast<std::size_t>(moment)]))
        runGuarded("frame", callback);
}

}  // namespace engine
