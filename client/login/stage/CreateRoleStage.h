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

/// What is seen behind the window of the role creation: a place, and on it the hero of the chosen career,
/// whom a finger turns once he has shown himself. The window makes it, and closes it when it is disposed.
///
///     stage = engine::make<CreateRoleStage>(content);
///     stage->open(career);
///
/// While place and heroes are loaded, the loading screen lies over everything. If the heroes don't come, the
/// background of the login stays.
class CreateRoleStage : public engine::Shared {
public:
    /// The finger turns the hero wherever it touches none of the widgets in this object. Their depths are 1
    /// and more.
    explicit CreateRoleStage(const DisplayObject::SceneObject& window) : window(window) {}

    /// Careers count from 1.
    void open(std::int32_t career);
    /// Another hero comes forward. Nothing happens for the one who is there, and before open().
    void career(std::int32_t career);
    /// Everything goes, also what is still on its way. It can be opened again.
    void close();

private:
    void onLoaded();
    void hideLogin();
    void hideWorld();
    void showLogin();
    engine::Handle<engine::Transform> turned() const;

    DisplayObject::SceneObject window;
    std::shared_ptr<DragTurn> drag;
    std::int32_t chosen = 0;  ///< 0 while it is closed
    bool isSeen = false;
    std::vector<DisplayObject::SceneObject> hidden;  ///< place and things of the game

    // The main camera, as it was before.
    engine::Handle<engine::Camera> mainCamera;
    std::int32_t layers = 0;
    engine::Camera::Clear clear{};
};

}  // namespace client
