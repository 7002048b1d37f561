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

/// What the scripts need around a recorded fight: it opens the scene ("FIGHTPLAY_PLAY_SCENELOADED"), counts
/// down to the end of the fight, repeats it, and clears the stage ("FIGHTPLAY_PLAY_COMPLETE"). The fight
/// itself they hand to FightPlayManager. It lives until dispose(), at the latest until the player leaves the
/// game. Main thread only.
class FightRecordPlayer : public engine::Shared {
public:
    /// Without a parent its root stands below the object "Thing".
    explicit FightRecordPlayer(const engine::Handle<engine::SceneObject>& parent);
    /// All fighters leave the scene, and whatever lies below the root. Harmless a second time.
    void dispose();

    std::int32_t loopTime = 1;  ///< so often it is played; -1 is for ever
    // Seconds of game time until that comes; 0 is never. The first two follow the speed.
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

    // Whatever is to move together.
    const engine::Handle<engine::SceneObject>& root() const { return _root; }
    void setPosPoint(float px, float py, float pz);
    /// On the ground.
    void setPosPoint(const engine::Vector3& pos) { setPosPoint(pos.x, 0, pos.z); }
    void setPanAngle(float angle);
    /// Far away.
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
    bool hasGone = false;
    double lastTick;  ///< game time
    float _playSpeed = 1;
    engine::Handle<engine::SceneObject> _root;
};

}  // namespace client
