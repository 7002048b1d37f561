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
void ComponentSteps::run(Component::RepeatedStep duty, const char* name, const Step& step) {
    std::vector<Component*>& list = lists[duty];
    const auto bit = static_cast<std::uint8_t>(1 << duty);
    const std::size_t count = list.size();  // components that are added meanwhile wait for the next run()
    std::size_t kept = 0;
    for (std::size_t i = 0; i < count; ++i) {
        Component& component = *list[i];
        if (!(component.duties & bit)) {
            component.listed &= ~bit;
            continue;
        }
        list[kept++] = &component;
        runStep(component, name, step);
    }
    if (kept < count) list.erase(list.begin() + kept, list.begin() + count);
}

void ComponentSteps::startNewComponents() {
    for (Component* component : std::exchange(starting, {})) {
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
    for (Component& component : Scenes::getInstance().collect<Component>(Take::liveAndHidden))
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
    const PendingDeletion ended = std::exchange(pendingDeletion, {});
    bool isInStepList = false;
    for (const auto& component : ended.components) isInStepList |= component->finish();
    for (const auto& top : ended.objects) isInStepList |= top->finish();
    if (!isInStepList) return;
    const auto isDestroyed = [](const Component* component) { return component->isDestroyed(); };
    for (auto& list : lists) std::erase_if(list, isDestroyed);
    std::erase_if(starting, isDestroyed);
}

void ComponentSteps::addToStartList(Component& component) {
    if (std::exchange(component.isWaitingForStart, true)) return;
    starting.push_back(&component);
}

void ComponentSteps::addToStepLists(Component& component) {
    component.duties = component.kind->duties;
    const int missing = component.duties & ~component.listed;
    component.listed |= component.duties;
    if (!missing) return;
    for (std::size_t duty = 0; duty < lists.size(); ++duty)
        if (missing & (1 << duty)) lists[duty].push_back(&component);
}

void logFailedStep(const Component& component, const char* step) {
    log::exception(
        fmt::format("{} of {} on \"{}\"", step, shortTypeName(typeid(component)), component.object().name()));
}

}  // namespace engine
