#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace engine {

/// Calls the steps of all components, and keeps what was destroyed until the end of the frame. Inside this
/// folder only.
///
/// Each duty has a list of the components that override it. A component that is no longer live stays in the
/// list until the next pass removes it. So hiding and showing is cheap, and lists may change during a pass.
class ComponentSteps {
public:
    static ComponentSteps& getInstance();

    void startNew();
    void fixedStep();
    void update();
    void lateUpdate();
    void developerWindow(std::optional<Key> pressed);

    // For all components of all scenes, disabled ones included.
    void pause();
    void resume();
    void quit();

    /// Calls the last steps of everything that was destroyed, then frees its memory. No function of a
    /// component may be running.
    void finishDestroyed();

    void awaitStart(Component& component);
    void addToDutyLists(Component& component);

    void deleteAtFrameEnd(std::unique_ptr<Component> component) {
        pendingDeletion.components.push_back(std::move(component));
    }
    void deleteAtFrameEnd(std::unique_ptr<SceneObject> top) {
        pendingDeletion.objects.push_back(std::move(top));
    }
    void deleteAtFrameEnd(std::unique_ptr<Scene> scene) {
        pendingDeletion.scenes.push_back(std::move(scene));
    }

private:
    /// The last member is destroyed first: the destructors of components may still use their object.
    struct PendingDeletion {
        std::vector<std::unique_ptr<Scene>> scenes;
        std::vector<std::unique_ptr<SceneObject>> objects;
        std::vector<std::unique_ptr<Component>> components;
    };

    template <class Step>
    void run(Component::Duty duty, const char* name, const Step& step);
    template <class Step>
    void tellAll(const char* name, const Step& step);

    std::array<std::vector<Component*>, Component::dutyCount> lists;
    std::vector<Component*> starting;
    PendingDeletion pendingDeletion;
};

/// Logs the exception being handled, with the component's class and object. Only inside a catch block.
void logFailedStep(const Component& component, const char* step);

/// Calls a step of a component, and logs what it throws.
template <class Step>
void runStep(Component& component, const char* name, const Step& step) {
    try {
        step(component);
    } catch (...) {
        logFailedStep(component, name);
    }
}

}  // namespace engine
