#include "engine/scene/ComponentSteps.h"

#include "engine/core/CallStack.h"
#include "engine/core/Log.h"

#include <fmt/format.h>

#include <utility>

namespace engine {

ComponentSteps& ComponentSteps::getInstance() {
    // This object is never destroyed, because static objects that still use it may be destroyed later.
    static ComponentSteps& instance = *new ComponentSteps;
    return instance;
}

template <class Step>
void ComponentSteps::run(Component::RepeatedStep repeatedStep, const char* name, const Step& step) {
    std::vector<Component*>& list = stepLists[repeatedStep];
    const auto stepBit = static_cast<std::uint8_t>(1 << repeatedStep);
    const std::size_t count = list.size();  // components that are added meanwhile wait for the next run()
    std::size_t keptCount = 0;
    for (std::size_t i = 0; i < count; ++i) {
        Component& component = *list[i];
        if (!(component.activeSteps & stepBit)) {
            component.listedSteps &= ~stepBit;
            continue;
        }
        list[keptCount++] = &component;
        runStep(component, name, step);
    }
    if (keptCount < count) list.erase(list.begin() + keptCount, list.begin() + count);
}

void ComponentSteps::startNewComponents() {
    for (Component* component : std::exchange(startList, {})) {
        component->isWaitingForStart = false;
        if (!component->isLive() || component->isStarted) continue;
        component->isStarted = true;
        runStep(*component, "onStarted", [](Component& started) { started.onStarted(); });
        if (component->isLive()) addToStepLists(*component);
    }
}

void ComponentSteps::fixedStep() {
    run(Component::fixedStep, "onFixedStep", [](Component& component) { component.onFixedStep(); });
}

void ComponentSteps::update() {
    run(Component::update, "onUpdate", [](Component& component) { component.onUpdate(); });
}

void ComponentSteps::lateUpdate() {
    run(Component::lateUpdate, "onLateUpdate", [](Component& component) { component.onLateUpdate(); });
}

void ComponentSteps::updateDeveloperWindows(std::optional<Key> pressed) {
    run(Component::developerWindow, "onDeveloperWindow",
        [pressed](Component& component) { component.onDeveloperWindow(pressed); });
}

template <class Step>
void ComponentSteps::callOnAllComponents(const char* name, const Step& step) {
    for (Component& component : Scenes::getInstance().collect<Component>(SearchScope::liveAndHidden))
        runStep(component, name, step);
}

void ComponentSteps::pause() {
    callOnAllComponents("onPaused", [](Component& component) { component.onPaused(); });
}

void ComponentSteps::resume() {
    callOnAllComponents("onResumed", [](Component& component) { component.onResumed(); });
}

void ComponentSteps::quit() {
    callOnAllComponents("onQuit", [](Component& component) { component.onQuit(); });
}

void ComponentSteps::freeDestroyed() {
    // What an onDisabled() or onDestroyed() destroys during this call is freed by the next one. Otherwise,
    // this function might never return.
    const PendingDeletion destroyed = std::exchange(pendingDeletion, {});
    bool isInStepList = false;
    for (const auto& component : destroyed.components) isInStepList |= component->finishDestruction();
    for (const auto& object : destroyed.objects) isInStepList |= object->finishDestruction();
    if (!isInStepList) return;
    const auto isDestroyed = [](const Component* component) { return component->isDestroyed(); };
    for (auto& list : stepLists) std::erase_if(list, isDestroyed);
    std::erase_if(startList, isDestroyed);
}

void ComponentSteps::addToStartList(Component& component) {
    if (std::exchange(component.isWaitingForStart, true)) return;
    startList.push_back(&component);
}

void ComponentSteps::addToStepLists(Component& component) {
    component.activeSteps = component.kind->overriddenSteps;
    const int missingSteps = component.activeSteps & ~component.listedSteps;
    component.listedSteps |= component.activeSteps;
    if (!missingSteps) return;
    for (std::size_t stepIndex = 0; stepIndex < stepLists.size(); ++stepIndex)
        if (missingSteps & (1 << stepIndex)) stepLists[stepIndex].push_back(&component);
}

void logFailedStep(const Component& component, const char* stepName) {
    log::exception(fmt::format("{} of {} on \"{}\"", stepName, shortTypeName(typeid(component)),
                               component.object().name()));
}

}  // namespace engine
