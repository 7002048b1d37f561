#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace engine {

/// Calls the steps of all components, like onUpdate(), and keeps destroyed objects and components until the
/// end of the frame. Include this header only from engine/scene.
///
/// Each step that is called again and again has a list of the components that override it. A component that
/// is no longer live stays in the list until run() next goes through it. So hiding and showing is cheap, and
/// the lists may change while run() goes through them.
class ComponentSteps {
public:
    static ComponentSteps& getInstance();

    void startNewComponents();
    void fixedStep();
    void update();
    void lateUpdate();
    void updateDeveloperWindows(std::optional<Key> pressed);

    // These call onPaused(), onResumed() or onQuit() of all components.
    void pause();
    void resume();
    void quit();

    /// Calls onDisabled() and onDestroyed() of everything that was destroyed, then frees its memory. Never
    /// call this from a function of a component, because that component may be freed.
    void freeDestroyed();

    void addToStartList(Component& component);
    void addToStepLists(Component& component);

    void deleteAtFrameEnd(std::unique_ptr<Component> component) {
        pendingDeletion.components.push_back(std::move(component));
    }
    void deleteAtFrameEnd(std::unique_ptr<SceneObject> object) {
        pendingDeletion.objects.push_back(std::move(object));
    }
    void deleteAtFrameEnd(std::unique_ptr<Scene> scene) {
        pendingDeletion.scenes.push_back(std::move(scene));
    }

private:
    /// The order of the members matters: the last one is destroyed first, and the destructors of components
    /// may still use their object.
    struct PendingDeletion {
        std::vector<std::unique_ptr<Scene>> scenes;
        std::vector<std::unique_ptr<SceneObject>> objects;
        std::vector<std::unique_ptr<Component>> components;
    };

    template <class Step>
    void run(Component::RepeatedStep repeatedStep, const char* name, const Step& step);
    template <class Step>
    void callOnAllComponents(const char* name, const Step& step);

    std::array<std::vector<Component*>, Component::repeatedStepCount> stepLists;
    std::vector<Component*> startList;
    PendingDeletion pendingDeletion;
};

/// Logs the exception that is being handled, with the component's class and object.
void logFailedStep(const Component& component, const char* stepName);

/// Calls a function of a component, like onUpdate(). If it throws, the exception is logged.
template <class Step>
void runStep(Component& component, const char* name, const Step& step) {
    try {
        step(component);
    } catch (...) {
        logFailedStep(component, name);
    }
}

}  // namespace engine
