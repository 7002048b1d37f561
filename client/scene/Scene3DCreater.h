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

/// Who waits for a scene.
struct SceneOpener {
    engine::Callback<void(std::int32_t sceneId, std::int32_t errorId)> ready;
    bool isScript = false;  ///< it hears of each later showing, too, until another script opens the scene
};

/// One scene that was opened: brings it on the screen, hides it, and brings it back out of the files that it
/// keeps. What it is asked for meanwhile it does in the end: whoever opens it waits with the others, and a
/// scene that was hidden on its way never shows. Main thread only; `Scene3DManager` has it.
class Scene3DCreater : public engine::Shared {
public:
    explicit Scene3DCreater(std::int32_t sceneId);

    static constexpr std::int32_t LOAD_FAILED = 111500;
    /// Seconds that the loading screen stays at least: one that only flashes looks like a fault.
    static inline double MIN_TIME = 1;

    /// Shows it and tells the opener. One that failed before is tried again.
    void open(const SceneOpener& opener, bool bShowProgressBar);
    /// For one who opens the scene that is on show already.
    void tellWhenReady(const SceneOpener& opener);
    /// The same without an opener; or takes it off the screen. What comes back is done when it has gone.
    std::shared_ptr<engine::SceneLoading> showOrHideSceneThing(bool bShow);
    /// Gives everything back. Whoever still waits for it isn't told.
    void destory();

    /// 0 once it is destroyed.
    std::int32_t sceneId() const { return _sceneId; }
    const std::shared_ptr<SceneConfigData>& sceneConfig() const { return _sceneConfig; }
    enum LoadState { none = 0, loadingBundles = 1, loadingScene = 2, loaded = 3 };
    LoadState loadState() const { return _loadState; }
    bool bMapLoadComplete() const { return _loadState > loadingBundles; }
    /// -1 once it is destroyed, 1 while it is on its way, else 0.
    std::int32_t isMapLoading() const { return _sceneId == 0 ? -1 : stage == Stage::arriving ? 1 : 0; }
    /// Whether it is meant to be shown, and how often it was so minus how often it was hidden.
    bool bShowScene() const { return _bShowScene; }
    std::int32_t useCount() const { return _useCount; }
    bool isOnShow() const { return stage == Stage::replacing || stage == Stage::onShow; }
    /// The loading screen is there for its way.
    bool showsProgress() const { return _bShowProgressBar && stage == Stage::arriving; }
    /// The object "scene" with all that stands in it; none while it isn't the current scene.
    const engine::Handle<engine::SceneObject>& sceneRoot() const { return _sceneRoot; }

    void ShowHideDirectLight(bool show) const;
    /// Of all spot lights leaves the one nearest to this place.
    void hideOtherSpotLight(const engine::Vector3& pos) const;
    /// Restarts the mirror.
    void refreshRelefctionObj() const;
    void setDefaultFog() const;
    /// In a fight, where the player wants shadows, its actors throw theirs on its flat ground.
    void setPlanarShadow() const;
    /// Draws everything with the shaders of the shader package.
    void initShader() const;
    /// Draws everything with the one that receives shadows.
    void resetShader() const;
    /// An object of its own, for developers.
    void showSceneMesh(bool val) const;
    void hideEffectAndModel() const;
    void OnScene3DClick() const;

    engine::Vector3 sceneDefaultCareamPos() const { return _sceneConfig->defaultLookPos(); }
    engine::Vector3 sceneFightPosCenter() const { return _sceneConfig->fightPosCenter(); }
    engine::Vector3 sceneDefaultPanAngle() const { return {0, _sceneConfig->defaultPanAngle(), 0}; }

private:
    enum class Stage {
        away,       ///< hidden, failed, or never asked for
        arriving,   ///< its files or its objects are still on their way
        replacing,  ///< there, while the game turns to it and the others leave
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

    // What the rest of the game gets from a scene that has arrived, in SceneSetUp.cpp.
    void _LoadCompleteCallBack();
    void becomeCurrent();
    void takePlaceOfOthers();
    void setLook() const;

    std::int32_t _sceneId;
    const std::shared_ptr<SceneConfigData> _sceneConfig;
    LoadState _loadState = none;
    Stage stage = Stage::away;
    bool _bShowScene = true;
    std::int32_t _useCount = 0;

    engine::Routine arrival;
    std::vector<SceneOpener> openers;
    SceneOpener lastScript;                                       ///< has heard, and will again
    std::vector<std::shared_ptr<engine::SceneLoading>> replaced;  ///< scenes that are leaving for this one

    std::vector<Held<SceneABLoadParam>> dependencies;
    Held<SceneABLoadParam> sceneRes;
    Held<ControllerLoadParam> doorController;
    std::shared_ptr<engine::SceneLoading> scene;  ///< there, or on its way; none while it is hidden
    engine::Handle<engine::SceneObject> _sceneRoot;

    bool hasEffects = false;  ///< that always play in it
    bool _bShowProgressBar = false;
    std::int32_t _lanNum = 0;  ///< text above the progress bar
    std::int32_t shownProgress = -1;
    double starLoadTime = 0;
};

}  // namespace client
