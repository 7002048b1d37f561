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

/// For developers: a person who walks to a clicked point or where the joystick points, while the camera
/// follows. The scene needs a mesh that says where one can walk, see engine/navigation.
class ClickToMove final : public engine::Component {
public:
    /// The latest one; none when nobody walks.
    static inline engine::Handle<ClickToMove> instance;

    /// Walks to the point under the pointer.
    void onClick(engine::SceneObject& clicked);
    void moveTo(const engine::Vector3& target);
    /// Walks for one frame in the direction of the joystick.
    void joyRun(float tx, float ty);
    /// Moves to this place on the ground at once.
    void setPosPoint(float px, float pz);

protected:
    void onStarted() override;
    void onUpdate() override;
    void onDestroyed() override;

private:
    void act(int action, float turn);
    void turnTo(const engine::Vector2& way);

    engine::Handle<engine::WalkingAgent> m_Agent;
    engine::Handle<engine::Transform> camera;  ///< the part of the rig that follows
    engine::Handle<engine::Animator> animator;
    engine::Vector3 cameraPos{};   ///< of the camera before the walk; restored at the end
    engine::Vector2 currentPoint;  ///< x and z
    bool isMove = false;           ///< on the way to a clicked point
};

/// Sets up a test walk in the open scene: the person who walks, his camera and a joystick. The game itself
/// can't go on until the client is restarted.
void setUpTestWalk();

}  // namespace client
