#include "engine/scene/Component.h"

#include "engine/core/Log.h"
#include "engine/scene/ComponentSteps.h"
#include "engine/scene/Routines.h"

#include <utility>

namespace engine {

Transform& Component::transform() const {
    return owner->transform();
}

void Component::enabled(bool on) {
    if (std::exchange(isEnabled, on) != on) updateLiveState();
}

void Component::destroy() {
    if (auto self = removeFromObject()) ComponentSteps::getInstance().deleteAtFrameEnd(std::move(self));
}

void Component::destroyNow() {
    if (auto self = removeFromObject()) {
        finishDestruction();
        ComponentSteps::getInstance().deleteAtFrameEnd(std::move(self));
    }
}

std::unique_ptr<Component> Component::removeFromObject() {
    if (isDestroyed()) return nullptr;
    if (this == &owner->transform()) {
        log::warn("the transform of \"{}\" goes only with its object", owner->name());
        return nullptr;
    }
    beginDestruction();
    return owner->releaseComponent(*this);
}

Routine Component::run(Routine routine) {
    return Routines::getInstance().run(*this, std::move(routine));
}

void Component::schedule(float delay, float interval, VoidCallback function) {
    Routines::getInstance().callLater(*this, delay, interval, std::move(function));
}

void Component::cancel(const VoidCallback& function) {
    Routines::getInstance().cancel(function);
}

void Component::ensureCreated() {
    if (lifeStage != LifeStage::constructed || isDestroyed()) return;
    lifeStage = LifeStage::beingCreated;
    runStep(*this, "onCreated", [](Component& component) { component.onCreated(); });
    if (lifeStage == LifeStage::beingCreated) lifeStage = LifeStage::created;
}

void Component::updateLiveState() {
    if (lifeStage != LifeStage::created || isDestroyed()) return;
    const bool isLiveNow = isEnabled && owner->isActive;
    if (std::exchange(isActive, isLiveNow) == isLiveNow) return;
    if (isLiveNow) {
        if (isStarted)
            ComponentSteps::getInstance().addToStepLists(*this);
        else
            ComponentSteps::getInstance().addToStartList(*this);
        runStep(*this, "onEnabled", [](Component& component) { component.onEnabled(); });
    } else {
        activeSteps = 0;
        runStep(*this, "onDisabled", [](Component& component) { component.onDisabled(); });
    }
}

void Component::beginDestruction() {
    markDestroyed();
    activeSteps = 0;
    onMarkedDestroyed();
    if (hasStartedRoutines) Routines::getInstance().endRoutinesAndCalls(*this);
}

bool Component::finishDestruction() {
    const LifeStage previousStage = std::exchange(lifeStage, LifeStage::finished);
    if (previousStage == LifeStage::created || previousStage == LifeStage::beingCreated) {
        if (std::exchange(isActive, false))
            runStep(*this, "onDisabled", [](Component& component) { component.onDisabled(); });
        runStep(*this, "onDestroyed", [](Component& component) { component.onDestroyed(); });
    }
    return listedSteps || isWaitingForStart;
}

}  // namespace engine
