#pragma once

#include "client/scene/Scene3DCreater.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine::script {
class Function;
class Table;
}  // namespace engine::script

namespace client {

/// Owns the 3D scenes of the game. A scene is opened by its id, which is the key of its row in the table
/// "tb_scene". When another scene replaces it, its files stay loaded, so that the player can return quickly.
/// One scene is the current one: the camera is set up for it, and functions without a scene id refer to it.
/// Main thread only.
class Scene3DManager : public engine::Permanent {
public:
    static Scene3DManager& instance();

    /// errorId is 0 if the scene is loaded, else Scene3DCreater::LOAD_FAILED.
    using LoadScene3DCompleteDelegate = engine::Callback<void(std::int32_t errorId)>;

    /// Makes a scene the current one. `onComplete` is called when the scene is loaded and the other scenes
    /// are unloaded, even if this scene was already loading. If `sceneId` is 0, returns to the latest scene
    /// that was opened with a `fightRecordId` below 1. If there is none, opens the town.
    void OpenSceneBySceneId(std::int32_t sceneId, const LoadScene3DCompleteDelegate& onComplete,
                            bool bShowProgressBar, std::int32_t fightRecordId);
    /// Makes a scene the current one, for scripts. Calls fun(tab, sceneId, errorId) when the scene is loaded,
    /// and again each time the scene is shown, until a script opens it again. If the scene is visible
    /// already, this only calls fun once.
    void OpenSceneBySceneId(std::int32_t sceneId, const engine::script::Table& tab,
                            const engine::script::Function& fun, bool bShowProgressBar);

    /// Returns null if the scene was never opened, or was destroyed.
    std::shared_ptr<Scene3DCreater> getSceneBySceneId(std::int32_t sceneId) const;
    std::shared_ptr<Scene3DCreater> curShowScene() const { return getSceneBySceneId(_curShowSceneId); }
    /// Id of the current scene, or 0 if there is none.
    std::int32_t curShowSceneId() const { return _curShowSceneId; }
    /// Sets the current scene, and stops the sounds that belong to the previous one.
    void curShowSceneId(std::int32_t sceneId);
    bool isInMainScene() const;

    /// Hides all scenes except the current one. Returns the scenes that this call has begun to unload.
    std::vector<std::shared_ptr<engine::SceneLoading>> checkSceneShowOrHide() const;
    /// Shows or hides one scene. If there is no current scene, a scene that is shown becomes the current one.
    /// If the current scene is hidden, there is no current scene afterwards.
    void checkSceneShowOrHide(std::int32_t sceneId, bool show);

    /// Closes the loading screen, unless the scripts have opened it or it shows the progress of a scene.
    void closeLoadingScreen() const;

    /// Unloads a scene and returns its files to LoadManager, unless it is the main scene. Id 0 means the
    /// current scene.
    void destorySceneBySceneId(std::int32_t sceneId);
    /// Unloads all scenes, even the main scene.
    void destoryAllScene();

    // These functions do nothing if there is no current scene.
    void showSceneMesh(bool show) const;
    void resetShader() const;
    /// Shows or hides all objects of the scene, even its lights.
    void showHideSceneContent(bool show) const;
    /// Switches the directional lights on or off, but only if "isFightScene" is 2 in the scene's row of the
    /// table "tb_scene".
    void ShowHideDirectLight(bool show) const;
    /// Does nothing, because there is nothing to hide. It exists because scripts call it.
    static void showHideBlockThingInScene(bool /*isShow*/) {}

    /// Returns no path, because scenes have no data for finding paths.
    static std::optional<std::vector<engine::Vector3>> findPath(std::int32_t /*sceneId*/,
                                                                const engine::Vector3& /*start*/,
                                                                const engine::Vector3& /*end*/) {
        return std::nullopt;
    }

    /// Returns the bundles that a scene's bundle needs, in the order of loading. `bundle` begins with "/".
    /// The paths in the result and in sceneDependsDic don't.
    std::vector<std::string> dependenciesOf(const std::string& bundle) const;
    std::map<std::string, std::vector<std::string>> sceneDependsDic;
    bool isLoadSceneAsync = false;  ///< the engine is loading a scene

private:
    Scene3DManager() = default;

    void open(std::int32_t sceneId, const SceneOpener& opener, bool bShowProgressBar);
    std::int32_t sceneIdToReturnTo() const;
    void OnUnLoadSceneProgressFrame(float delta);

    std::vector<std::shared_ptr<Scene3DCreater>> scenes;  // in the order in which they were first opened
    std::int32_t _curShowSceneId = 0;
    std::int32_t _curFightRecordId = 0;  ///< from the latest call of OpenSceneBySceneId() by C++ code
    std::int32_t _oldShowSceneId = 0;    ///< OpenSceneBySceneId(0) opens this scene, or the town if this is 0
};

}  // namespace client
