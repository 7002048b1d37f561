#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace engine {

/// Who gets which step in this frame, and what was destroyed and waits for its end. Inside this folder only.
///
/// A duty has a list of the components that override it. Those that cease to be live stay in it until the
/// next pass finds them idle, so hiding and showing costs nothing and a list may change while it is walked.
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

    /// The last steps of all that was destroyed, then its memory goes. Nothing of the game may be running.
    void finishDestroyed();

    void awaitStart(Component& component);
    void takeUpDuties(Component& component);

    void bury(std::unique_ptr<Component> component) { buried.components.push_back(std::move(component)); }
    void bury(std::unique_ptr<SceneObject> top) { buried.objects.push_back(std::move(top)); }
    void bury(std::unique_ptr<Scene> scene) { buried.scenes.push_back(std::move(scene)); }

private:
    /// Components first: their destructors may still look at their object.
    struct Buried {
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
    Buried buried;
};

/// Inside a catch block: tells the component's class and object.
void logFailedStep(const Component& component, const char* step);

/// A failing step ends alone.
template <class Step>
void runStep(Component& component, const char* name, const Step& step) {
    try {
        step(component);
    } catch (...) {
        logFailedStep(component, name);
    }
}

}  // namespace engine
