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

/// The 3D scene in which the player creates a role. It is loaded in addition to other scenes, and has its own
/// effects and music. Main thread only.
class CreateRoleSceneController : public engine::Shared {
public:
    using CallBack = engine::VoidCallback;

    static constexpr const char* createRoleSceneName = "chuangjue";

    /// Creates the object when it is first called, and again after DestoryCreateRoleScene().
    static CreateRoleSceneController& getInstance();
    static void DestoryCreateRoleScene();

    /// Loads and shows the scene. `callBack` is called once everything is loaded, but not if the load fails.
    /// `needShuidiEff` adds ripples on the water. If the scene is already loading, a further call only
    /// replaces `callBack` and `needShuidiEff`.
    void LoadScene(const CallBack& callBack, bool needShuidiEff);
    bool isLoadComplete() const { return isEverythingLoaded; }

    /// Shows or hides the scene and its effects, and plays or stops its music.
    void setVisible(bool visible);
    /// Places and turns every root object of the scene. The rotation is in degrees.
    void setPosAndRotation(const engine::Vector3& position, const engine::Vector3& rotation);

    /// Frees everything and cancels loads. "DISPOSE_SCENE_DONE" is raised once the scene is unloaded.
    void dispose();

private:
    void OnLoadCreateRoleSceneComplete(LoadRequest& request, const engine::Value& param);
    void OnLoadCreateRoleSceneFrame(float elapsed);
    void loadEffectComplete(LoadRequest& request, const engine::Value& param);
    void loadShuidiEff();
    void loadShuidiEffectComplete(LoadRequest& request, const engine::Value& param);
    void checkLoadComplete(bool playMusic);
    void onCheckSceneDispose();

    void OnProcessLoad(LoadRequest& request, float loadedFraction);
    void OnLoadCreateRoleSceneError(LoadRequest& request);
    void OnLoadCreateRoleEffError(LoadRequest& request);
    void OnLoadShuidieEffError(LoadRequest& request);
    void handleLoadFailure();
    void placeScene() const;

    static inline std::shared_ptr<CreateRoleSceneController> instance;

    CallBack callBack;
    bool needShuidiEff = false;
    bool isLoading = false;
    bool isEverythingLoaded = false;
    bool isVisable = true;

    StageBundle sceneBundle;
    std::shared_ptr<engine::SceneLoading> async;
    double starLoadTime = 0;
    bool isInitScene = false;
    engine::Handle<engine::Scene> previousScene;
    engine::Vector3 localPos;
    engine::Vector3 localRot;

    StageBundle sceneEffect;  ///< particles in the air
    StageBundle ripples;      ///< ripples on the water, loaded if needShuidiEff is set
};

}  // namespace client
