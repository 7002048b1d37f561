#pragma once

#include "client/login/stage/StageBundle.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <memory>
#include <string>

namespace engine {
class Scene;
class SceneLoading;
}  // namespace engine

namespace client {

/// The place in which a role is created: a scene beside the others, with effects and music of its own. Main
/// thread only.
class CreateRoleSceneController : public engine::Shared {
public:
    using CallBack = engine::VoidCallback;

    static constexpr const char* createRoleSceneName = "chuangjue";

    /// Made when it is first asked for, and again after DestoryCreateRoleScene().
    static CreateRoleSceneController& getInstance();
    static void DestoryCreateRoleScene();

    /// Calls back once everything is there, never after a failure. During a load this only changes who is
    /// called and whether there are ripples on the water.
    void LoadScene(const CallBack& callBack, bool needShuidiEff);
    bool isLoadComplete() const { return isComplete; }

    /// Scene, effects and music.
    void setVisible(bool visible);
    /// Of everything that lies at the top of the scene; in degrees.
    void setPosAndRotation(const engine::Vector3& position, const engine::Vector3& rotation);

    /// Also what is still on its way. "DISPOSE_SCENE_DONE" follows when the scene has gone.
    void dispose();

private:
    void OnLoadCreateRoleSceneComplete(LoadRequest& request, const engine::Value& param);
    void OnLoadCreateRoleSceneFrame(float elapsed);
    void loadEffectComplete(LoadRequest& request, const engine::Value& param);
    void loadShuidiEff();
    void loadShuidiEffectComplete(LoadRequest& request, const engine::Value& param);
    void checkLoadComplete(bool playMusic);
    void onCheckSceneDispose();

    void OnProcessLoad(LoadRequest& request, float portion);
    void OnLoadCreateRoleSceneError(LoadRequest& request);
    void OnLoadCreateRoleEffError(LoadRequest& request);
    void OnLoadShuidieEffError(LoadRequest& request);
    void fail();
    void placeScene() const;

    static inline std::shared_ptr<CreateRoleSceneController> instance;

    CallBack callBack;
    bool needShuidiEff = false;
    bool isLoading = false;
    bool isComplete = false;
    bool isVisable = true;

    StageBundle scene;
    std::shared_ptr<engine::SceneLoading> async;
    double starLoadTime = 0;
    bool isInitScene = false;
    engine::Handle<engine::Scene> before;  ///< whose sky it was
    engine::Vector3 localPos;
    engine::Vector3 localRot;

    StageBundle drifting;  ///< what flies in the air
    StageBundle ripples;   ///< only when they are wanted
};

}  // namespace client
