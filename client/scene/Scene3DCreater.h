#pragma once

#include "client/config/views/SceneConfigData.h"
#include "client/resource/holders/ControllerLoadParam.h"
#include "client/resource/holders/SceneABLoadParam.h"
#include "client/resource/loader/Held.h"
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

/// Somebody who has opened a scene and is called back when it is shown.
struct SceneOpener {
    engine::Callback<void(std::int32_t sceneId, std::int32_t errorId)> ready;
    bool isScript = false;  ///< called back at each later showing, too, until another script opens the scene
};

/// One scene of the game, owned by Scene3DManager. It can be shown, hidden, and shown again from the files
/// that it keeps. If it is opened again while it loads, all openers are called back at the end. If it is
/// hidden while it loads, it never appears. Main thread only.
class Scene3DCreater : public engine::Shared {
public:
    explicit Scene3DCreater(std::int32_t sceneId);

    static constexpr std::int32_t LOAD_FAILED = 111500;
    /// Seconds that the loading screen stays at least: one that only flashes looks like a fault.
    static inline double MIN_TIME = 1;

    /// Shows the scene and calls the opener back. Tries again if the scene has failed before.
    void open(const SceneOpener& opener, bool bShowProgressBar);
    /// Only calls the opener back, for a scene that is on show already.
    void tellWhenReady(const SceneOpener& opener);
    /// Shows the scene without an opener, or hides it. The result is done when the hidden scene is unloaded;
    /// null if there is nothing to wait for.
    std::shared_ptr<engine::SceneLoading> showOrHideSceneThing(bool bShow);
    /// Gives all files back. Openers that still wait aren't called back.
    void destory();

    /// 0 once it is destroyed.
    std::int32_t sceneId() const { return _sceneId; }
    const std::shared_ptr<SceneConfigData>& sceneConfig() const { return _sceneConfig; }
    enum LoadState { none = 0, loadingBundles = 1, loadingScene = 2, loaded = 3 };
    LoadState loadState() const { return _loadState; }
    bool bMapLoadComplete() const { return _loadState > loadingBundles; }
    /// -1 once it is destroyed, 1 while it is loading, else 0.
    std::int32_t isMapLoading() const { return _sceneId == 0 ? -1 : stage == Stage::arriving ? 1 : 0; }
    /// Whether the scene should be shown, and how often it was shown again minus how often it was hidden.
    bool bShowScene() const { return _bShowScene; }
    std::int32_t useCount() const { return _useCount; }
    bool isOnShow() const { return stage == Stage::replacing || stage == Stage::onShow; }
    /// True while the loading screen shows how far the scene is loaded.
    bool showsProgress() const { return _bShowProgressBar && stage == Stage::arriving; }
    /// The object "scene" with all that stands in it; none while it isn't the current scene.
    const engine::Handle<engine::SceneObject>& sceneRoot() const { return _sceneRoot; }

    void ShowHideDirectLight(bool show) const;
    /// Hides all spot lights but the one nearest to this place.
    void hideOtherSpotLight(const engine::Vector3& pos) const;
    /// Restarts the mirror of the floor.
    void refreshRelefctionObj() const;
    void setDefaultFog() const;
    /// Actors throw flat shadows on the ground if this is the scene of a fight and the player wants shadows.
    void setPlanarShadow() const;
    /// Draws everything with the shaders of the shader package.
    void initShader() const;
    /// Draws everything with the shader "receiveShadow".
    void resetShader() const;
    /// Shows or hides the object "MapMeshObj", for developers.
    void showSceneMesh(bool val) const;
    void hideEffectAndModel() const;
    void OnScene3DClick() const;

    engine::Vector3 sceneDefaultCareamPos() const { return _sceneConfig->defaultLookPos(); }
    engine::Vector3 sceneFightPosCenter() const { return _sceneConfig->fightPosCenter(); }
    engine::Vector3 sceneDefaultPanAngle() const { return {0, _sceneConfig->defaultPanAngle(), 0}; }

private:
    enum class Stage {
        away,       ///< hidden, failed, or never asked for
        arriving,   ///< its files or its objects are still loading
        replacing,  ///< loaded; the game is set up for it, and the other scenes leave
        onShow
    };

    void wait(const SceneOpener& opener);
    void start();
    engine::Routine arrive();
    engine::Routine loadBundles();
    engine::Routine loadLevel();
    engine::Routine loadDoors();
    engine::Routine showAll();
    void endLoadLevel();
    std::shared_ptr<engine::SceneLoading> unloadScene();
    void callBackDelegate(std::int32_t errorId);
    void giveBack(bool removeNow);
    bool isMainScene() const;
    void showProgress(float percent);

    // These set the rest of the game up for a scene that has been loaded, see SceneSetUp.cpp.
    void _LoadCompleteCallBack();
    void becomeCurrent();
    void takePlaceOfOthers();
    void applyEnvironment() const;

    std::int32_t _sceneId;
    const std::shared_ptr<SceneConfigData> _sceneConfig;
    LoadState _loadState = none;
    Stage stage = Stage::away;
    bool _bShowScene = true;
    std::int32_t _useCount = 0;

    engine::Routine arrival;
    std::vector<SceneOpener> openers;
    SceneOpener lastScript;                                       ///< called back at each later showing
    std::vector<std::shared_ptr<engine::SceneLoading>> replaced;  ///< scenes that are leaving for this one

    std::vector<Held<SceneABLoadParam>> dependencies;
    Held<SceneABLoadParam> sceneRes;
    Held<ControllerLoadParam> doorController;
    std::shared_ptr<engine::SceneLoading> scene;  ///< loaded or loading; none while it is hidden
    engine::Handle<engine::SceneObject> _sceneRoot;

    bool hasEffects = false;  ///< the effects that always play in it were added
    bool _bShowProgressBar = false;
    std::int32_t _lanNum = 0;  ///< text above the progress bar
    std::int32_t shownProgress = -1;
    double starLoadTime = 0;
};

}  // namespace client
