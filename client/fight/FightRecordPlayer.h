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

/// What the scripts need around a recorded fight. It opens the scene and raises "FIGHTPLAY_PLAY_SCENELOADED".
/// When the fight has been played as often as wanted, it removes the fighters and raises
/// "FIGHTPLAY_PLAY_COMPLETE". The scripts pass the fight itself to FightPlayManager. Lives until dispose(),
/// at the latest until the player leaves the game. Main thread only.
class FightRecordPlayer : public engine::Shared {
public:
    /// Without a parent its root stands below the object "Thing".
    explicit FightRecordPlayer(const engine::Handle<engine::SceneObject>& parent);
    /// Removes all fighters from the scene, and all that lies below the root. Harmless a second time.
    void dispose();

    std::int32_t loopTime = 1;  ///< so often it is played; -1 is for ever
    // Seconds of game time until each of these; 0 is never. The first two change with playSpeed().
    float endRemoveTime = 0;         ///< the end of the fight
    float rotationControllTime = 0;  ///< the next rotation
    float roundControllTime = 0;     ///< the next round
    /// How many times as fast as usual. 0 and below change nothing.
    void playSpeed(float speed);
    float playSpeed() const { return _playSpeed; }
    void frameScript(float deltaTime);

    std::int32_t showSceneId() const { return 10104; }
    std::shared_ptr<Scene3DCreater> scene3DCreater() const;
    /// Fights have no numbers.
    std::int32_t fightRecordId() const { return -1; }

    // The root. What lies below it moves along.
    const engine::Handle<engine::SceneObject>& root() const { return _root; }
    void setPosPoint(float px, float py, float pz);
    /// On the ground.
    void setPosPoint(const engine::Vector3& pos) { setPosPoint(pos.x, 0, pos.z); }
    void setPanAngle(float angle);
    /// Moves the root far away.
    void hide() { setPosPoint(-10000, 0, 0); }

protected:
    void onMade() override;

private:
    void onReturnLogin(const engine::Value& none);
    void tick(float realSeconds);
    void loadFightScene();
    void onFightSceneLoadComplete(std::int32_t errId);
    void playEnd();

    enum class Scene { unknown, loading, there };
    Scene scene = Scene::unknown;
    bool wasDisposed = false;
    double lastTick;  ///< game time
    float _playSpeed = 1;
    engine::Handle<engine::SceneObject> _root;
};

}  // namespace client
