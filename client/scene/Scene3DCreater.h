#pragma once

#include "client/config/views/SceneConfigData.h"
#include "client/resource/holders/ControllerLoadParam.h"
#include "client/resource/holders/SceneABLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {
class SceneLoading;
}

namespace client {

/// Code that has opened a scene. It is called back when the scene is visible, couldn't be loaded, or was
/// hidden meanwhile.
struct SceneOpener {
    engine::Callback<void(std::int32_t sceneId, std::int32_t errorId)> onReady;
    /// Callbacks of scripts are also called each time the scene is shown again, until a script opens it.
    bool isFromScript = false;
};

/// One scene of the game, owned by Scene3DManager. The scene can be shown, hidden, and shown again without
/// loading its files a second time. If other code opens the scene while it is loading, all callbacks are
/// called at the end. If the scene is hidden while it is loading, it only becomes visible if it is shown
/// again. Main thread only.
class Scene3DCreater : public engine::Shared {
public:
    explicit Scene3DCreater(std::int32_t sceneId);

    static constexpr std::int32_t LOAD_FAILED = 111500;
    /// The loading screen stays visible for at least so many seconds, because a short flash would look like a
    /// fault.
    static inline double MIN_TIME = 1;

    /// Shows the scene, then calls back `opener`. If the scene couldn't be loaded before, it is loaded again.
    void open(const SceneOpener& opener, bool bShowProgressBar);
    /// Calls back `opener` when the scene is visible, or at once if it is visible already. Doesn't load
    /// anything.
    void callBackWhenShown(const SceneOpener& opener);
    /// Shows the scene without a callback, or hides it. Returns the unloading of the scene, for which the
    /// caller can wait, or null if none has begun: a scene that is still loading is unloaded later.
    std::shared_ptr<engine::SceneLoading> showOrHideSceneThing(bool bShow);
    /// Unloads the scene and returns all its files to LoadManager. Callbacks that are still waiting for the
    /// scene are never called.
    void destory();

    /// Returns 0 after destory().
    std::int32_t sceneId() const { return _sceneId; }
    const std::shared_ptr<SceneConfigData>& sceneConfig() const { return _sceneConfig; }
    enum LoadState { none = 0, loadingBundles = 1, loadingScene = 2, loaded = 3 };
    LoadState loadState() const { return _loadState; }
    bool bMapLoadComplete() const { return _loadState > loadingBundles; }
    /// Returns 1 while the scene is loading, -1 after destory(), otherwise 0.
    std::int32_t isMapLoading() const { return _sceneId == 0 ? -1 : stage == Stage::loading ? 1 : 0; }
    /// Both functions say whether the scene should be visible. If it should, useCount() returns 0, otherwise
    /// -1.
    bool bShowScene() const { return _bShowScene; }
    std::int32_t useCount() const { return _useCount; }
    bool isShown() const { return stage == Stage::unloadingOtherScenes || stage == Stage::visible; }
    /// True while the loading screen shows the progress of this scene.
    bool showsProgress() const { return _bShowProgressBar && stage == Stage::loading; }
    /// The scene's top object "scene", which contains all other objects. Null until the scene is loaded as
    /// the current one, and after it is hidden.
    const engine::Handle<engine::SceneObject>& sceneRoot() const { return _sceneRoot; }

    void ShowHideDirectLight(bool show) const;
    /// Hides all spot lights except the one that is nearest to this position.
    void hideOtherSpotLight(const engine::Vector3& pos) const;
    /// Sets up the mirror that reflects the scene and the actors on the floor.
    void refreshRelefctionObj() const;
    void setDefaultFog() const;
    /// Switches the planar shadows of the actors on if this is a fight scene and the player has switched
    /// shadows on. Otherwise, switches them off.
    void updatePlanarShadows() const;
    /// Replaces the shaders of the scene by those with the same names in the shader bundle.
    void initShader() const;
    /// Gives the first material of each renderer in the scene the shader "receiveShadow".
    void resetShader() const;
    /// Shows or hides the object "MapMeshObj", for developers.
    void showSceneMesh(bool show) const;
    void hideEffectAndModel() const;
    void OnScene3DClick() const;

    engine::Vector3 sceneDefaultCareamPos() const { return _sceneConfig->defaultLookPos(); }
    engine::Vector3 sceneFightPosCenter() const { return _sceneConfig->fightPosCenter(); }
    engine::Vector3 sceneDefaultPanAngle() const { return {0, _sceneConfig->defaultPanAngle(), 0}; }

private:
    enum class Stage {
        hidden,                ///< hidden, not loaded, or loading has failed
        loading,               ///< the scene's files or objects are being loaded
        unloadingOtherScenes,  ///< the scene is loaded, and the other scenes are being unloaded
        visible
    };

    void addOpener(const SceneOpener& opener);
    void startShowing();
    engine::Routine loadAndShow();  ///< loads and shows the scene, then calls back the openers
    engine::Routine loadBundles();
    engine::Routine loadSceneObjects();
    engine::Routine loadDoorAnimations();
    engine::Routine waitUntilDrawn();
    void resetSceneLoadingSettings();
    std::shared_ptr<engine::SceneLoading> unloadScene();
    void callBackDelegate(std::int32_t errorId);
    void releaseFiles(bool removeNow);
    bool isMainScene() const;
    void showProgress(float percent);

    // These functions set up the camera, the lights and the actors for a loaded scene, see SceneSetUp.cpp.
    void _LoadCompleteCallBack();
    void becomeCurrentScene();
    void replaceOtherScenes();
    void applyEnvironment() const;

    std::int32_t _sceneId;
    const std::shared_ptr<SceneConfigData> _sceneConfig;
    LoadState _loadState = none;
    Stage stage = Stage::hidden;
    bool _bShowScene = true;
    std::int32_t _useCount = 0;

    engine::Routine loadAndShowRoutine;
    std::vector<SceneOpener> openers;
    SceneOpener lastScriptOpener;
    std::vector<std::shared_ptr<engine::SceneLoading>> unloadingScenes;

    std::vector<HeldFile<SceneABLoadParam>> dependencies;
    HeldFile<SceneABLoadParam> sceneRes;
    HeldFile<ControllerLoadParam> doorAnimatorController;
    std::shared_ptr<engine::SceneLoading> sceneLoading;  ///< null while this scene is hidden
    engine::Handle<engine::SceneObject> _sceneRoot;

    bool areEffectsAdded = false;  ///< the scene's permanent effects were added
    bool _bShowProgressBar = false;
    std::int32_t _lanNum = 0;  ///< key of the text above the progress bar
    std::int32_t shownProgress = -1;
    double starLoadTime = 0;
};

}  // namespace client
