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

/// For developers: somebody who walks about in a scene, to where a click or the joystick leads him, while the
/// camera follows. He needs a scene that says where one can walk, see engine/navigation.
class ClickToMove final : public engine::Component {
public:
    /// The latest one; none when nobody walks.
    static inline engine::Handle<ClickToMove> instance;

    /// To what lies under the pointer.
    void onClick(engine::SceneObject& clicked);
    void moveTo(const engine::Vector3& target);
    /// One frame of the way to where the joystick points.
    void joyRun(float tx, float ty);
    /// On the ground there, at once.
    void setPosPoint(float px, float pz);

protected:
    void onStarted() override;
    void onUpdate() override;
    void onDestroyed() override;

private:
    void act(int action, float turn);
    void turnTo(const engine::Vector2& way);

    engine::Handle<engine::WalkingAgent> m_Agent;
    engine::Handle<engine::Transform> camera;  ///< that follows
    engine::Handle<engine::Animator> animator;
    engine::Vector3 cameraPos{};   ///< at the start, and again in the end
    engine::Vector2 currentPoint;  ///< x and z
    bool isMove = false;           ///< to where somebody clicked
};

/// Sets up everything for it in the scene that is open: somebody to walk with, his camera and a joystick.
/// The game itself is over then, until the client starts anew.
void setUpTestWalk();

}  // namespace client
