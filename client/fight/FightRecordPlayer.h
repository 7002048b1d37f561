#pragma once

#include "client/scene/Scene3DCreater.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>

namespace engine {
class SceneObject;
class Value;
}  // namespace engine

namespace client {

/// Opens the scene for a recorded fight, and removes the fighters at the end. The scripts pass the fight
/// itself to FightPlayManager. When the scene is loaded, this class raises the event
/// "FIGHTPLAY_PLAY_SCENELOADED". The object disposes itself when the fight has been played `loopTime` times,
/// when the scene can't be loaded, and when the player logs out. Main thread only.
class FightRecordPlayer : public engine::Shared {
public:
    /// Creates the root object as a child of `parent`, or of the object "Thing" if `parent` is null.
    explicit FightRecordPlayer(const engine::Handle<engine::SceneObject>& parent);
    /// Removes all fighters and the root object with its children, and raises "FIGHTPLAY_PLAY_COMPLETE". A
    /// second call does nothing.
    void dispose();

    std::int32_t loopTime = 1;  ///< how many times the fight is played; -1: endlessly
    // Countdowns in seconds of game time; 0: not running. The first two become shorter when playSpeed() makes
    // the fight faster.
    float endRemoveTime = 0;         ///< until the end of the fight
    float rotationControllTime = 0;  ///< used only by scripts
    float roundControllTime = 0;     ///< used only by scripts
    /// Sets the speed of the fighters: 2 is twice as fast as normal. 0 and negative values are ignored.
    void playSpeed(float speed);
    float playSpeed() const { return _playSpeed; }
    void frameScript(float deltaTime);

    std::int32_t showSceneId() const { return 10104; }
    std::shared_ptr<Scene3DCreater> scene3DCreater() const;
    /// Always -1, because recorded fights have no ids.
    std::int32_t fightRecordId() const { return -1; }

    // The root object.
    const engine::Handle<engine::SceneObject>& root() const { return _root; }
    void setPosPoint(float px, float py, float pz);
    /// Moves the root on the ground: the height of `pos` is ignored.
    void setPosPoint(const engine::Vector3& pos) { setPosPoint(pos.x, 0, pos.z); }
    void setPanAngle(float angle);
    /// Moves the root far away, where the camera doesn't see its children.
    void hide() { setPosPoint(-10000, 0, 0); }

protected:
    void onConstructed() override;

private:
    void onReturnToLogin(const engine::Value& argument);
    void tick(float elapsedRealSeconds);
    void loadFightScene();
    void onFightSceneLoadComplete(std::int32_t errId);
    void playEnd();

    enum class Scene { notLoaded, loading, loaded };
    Scene sceneState = Scene::notLoaded;
    bool wasDisposed = false;
    double lastTickTime;  ///< game time of the last tick()
    float _playSpeed = 1;
    engine::Handle<engine::SceneObject> _root;
};

}  // namespace client
