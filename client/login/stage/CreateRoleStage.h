#pragma once

#include "client/ui/controls/DisplayObject.h"
#include "engine/core/Shared.h"
#include "engine/render/Camera.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {
class Transform;
}

namespace client {

class DragTurn;

/// The 3D view behind CreateRoleWindow: a scene with the hero of the chosen career. The window creates the
/// stage, and closes it when the window is disposed.
///
///     stage = engine::make<CreateRoleStage>(content);
///     stage->open(career);
///
/// While the scene and the heroes are loading, the loading screen covers everything. If the heroes can't be
/// loaded, the background of the login stays visible.
class CreateRoleStage : public engine::Shared {
public:
    /// `window` is the content of CreateRoleWindow. A drag outside its widgets turns the hero. The widgets
    /// need a depth of at least 1, or they won't receive touches.
    explicit CreateRoleStage(const DisplayObject::SceneObject& window) : window(window) {}

    /// Careers count from 1.
    void open(std::int32_t career);
    /// Shows the hero of another career. Does nothing before open().
    void career(std::int32_t career);
    /// Frees everything and cancels what is loading. The stage can be opened again.
    void close();

private:
    void onLoaded();
    void hideLoginBackground();
    void hideCurrentScene();
    void showLoginBackground();
    engine::Handle<engine::Transform> turnableHero() const;

    DisplayObject::SceneObject window;
    std::shared_ptr<DragTurn> dragTurn;
    std::int32_t chosenCareer = 0;  ///< the career whose hero is shown; 0 while the stage is closed
    bool isShown = false;
    /// Objects of the game that are hidden until the stage closes.
    std::vector<DisplayObject::SceneObject> hiddenObjects;

    // The main camera, and its settings from before hideLoginBackground().
    engine::Handle<engine::Camera> mainCamera;
    std::int32_t originalCameraLayers = 0;
    engine::Camera::Clear originalCameraClear{};
};

}  // namespace client
