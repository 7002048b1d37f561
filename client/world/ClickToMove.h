#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {
class Animator;
class SceneObject;
class WalkingAgent;
}  // namespace engine

namespace client {

/// For developers: a test character that walks to a clicked point, or in the direction of the joystick, while
/// the camera follows him. The scene needs a WalkableMesh.
class ClickToMove final : public engine::Component {
public:
    /// The latest test character; null if there is none.
    static inline engine::Handle<ClickToMove> instance;

    /// Walks to the point under the pointer.
    void onClick(engine::SceneObject& clicked);
    void moveTo(const engine::Vector3& target);
    /// Walks for one frame in the direction of the joystick.
    void joyRun(float joystickX, float joystickY);
    /// Moves the character to this place on the ground at once.
    void setPosPoint(float px, float pz);

protected:
    void onStarted() override;
    void onUpdate() override;
    void onDestroyed() override;

private:
    void act(int action, float turnDegrees);
    void turnTo(const engine::Vector2& direction);

    engine::Handle<engine::WalkingAgent> m_Agent;
    engine::Handle<engine::Transform> camera;  ///< the parent of the main camera; follows the character
    engine::Handle<engine::Animator> animator;
    engine::Vector3 cameraPos{};   ///< position of `camera` before the walk; restored at the end
    engine::Vector2 currentPoint;  ///< the character's position: x and z
    bool isMove = false;           ///< the character is walking to a clicked point
};

/// Sets up a test walk in the open scene: the character, a camera that follows him, and a joystick. The game
/// itself can't continue until the client is restarted.
void setUpTestWalk();

}  // namespace client
