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

/// Owns the game's 3D scenes. Each is opened by its id, a row of "tb_scene". When another scene replaces it,
/// its files stay loaded, so that the way back is quick. One scene is the current one: the camera is set up
/// for it, and the functions without an id mean it. Main thread only.
class Scene3DManager : public engine::Permanent {
public:
    static Scene3DManager& instance();

    /// errorId is 0 if the scene is loaded, else Scene3DCreater::LOAD_FAILED.
    using LoadScene3DCompleteDelegate = engine::Callback<void(std::int32_t errorId)>;

    /// Makes a scene the current one. `compFunc` is called when the scene is loaded and the others are
    /// unloaded, also if the scene was already loading. Id 0 goes back to the last scene that was opened with
    /// a `fightRecordId` below 1, or to the town.
    void OpenSceneBySceneId(std::int32_t sceneId, const LoadScene3DCompleteDelegate& compFunc,
                            bool bShowProgressBar, std::int32_t fightRecordId);
    /// For the scripts: calls fun(tab, sceneId, errorId), and again whenever the core shows this scene, until
    /// a script opens it anew.
    void OpenSceneBySceneId(std::int32_t sceneId, const engine::script::Table& tab,
                            const engine::script::Function& fun, bool bShowProgressBar);

    /// Null for a scene that was never opened, or was destroyed.
    std::shared_ptr<Scene3DCreater> getSceneBySceneId(std::int32_t sceneId) const;
    std::shared_ptr<Scene3DCreater> curShowScene() const { return getSceneBySceneId(_curShowSceneId); }
    /// 0 for none.
    std::int32_t curShowSceneId() const { return _curShowSceneId; }
    /// Also ends the sounds that belong to the previous scene.
    void curShowSceneId(std::int32_t sceneId);
    bool isInMainScene() const;

    /// Hides all scenes but the current one. Each result is done when its scene is unloaded.
    std::vector<std::shared_ptr<engine::SceneLoading>> checkSceneShowOrHide() const;
    /// Shows or hides one scene. A shown scene becomes the current one only if there is none. If the current
    /// scene is hidden, there is none afterwards.
    void checkSceneShowOrHide(std::int32_t sceneId, bool show);

    /// Does nothing if the scripts have shown the loading screen, or if it shows the progress of a scene.
    void closeLoadingScreen() const;

    /// Unloads a scene and gives its files back, unless it is the main scene. Id 0 means the current one.
    void destorySceneBySceneId(std::int32_t sceneId);
    /// Also the main scene.
    void destoryAllScene();

    // These do nothing without a current scene.
    void showSceneMesh(bool val) const;
    void resetShader() const;
    /// Shows or hides everything that stands in the scene, also its lights.
    void showHideSceneContent(bool show) const;
    /// Switches the directional lights, but only in a scene whose "isFightScene" is 2.
    void ShowHideDirectLight(bool val) const;
    /// Scripts call this, but there is nothing to hide.
    static void showHideBlockThingInScene(bool /*isShow*/) {}

    /// Always empty: scenes have no paths of their own.
    static std::optional<std::vector<engine::Vector3>> findPath(std::int32_t /*sceneId*/,
                                                                const engine::Vector3& /*start*/,
                                                                const engine::Vector3& /*end*/) {
        return std::nullopt;
    }

    /// The bundles that a scene's bundle needs, in their order. `bundle` begins with "/", the paths in the
    /// result and in sceneDependsDic don't.
    std::vector<std::string> dependenciesOf(const std::string& bundle) const;
    std::map<std::string, std::vector<std::string>> sceneDependsDic;
    bool isLoadSceneAsync = false;  ///< the engine is building a scene

private:
    Scene3DManager() = default;

    void open(std::int32_t sceneId, const SceneOpener& opener, bool bShowProgressBar);
    std::int32_t sceneToReturnTo() const;
    void OnUnLoadSceneProgressFrame(float delta);

    std::vector<std::shared_ptr<Scene3DCreater>> scenes;  // in the order in which they were first opened
    std::int32_t _curShowSceneId = 0;
    std::int32_t _curFightRecordId = 0;  ///< from the core's latest call of OpenSceneBySceneId()
    std::int32_t _oldShowSceneId = 0;    ///< the scene that id 0 opens; 0: the town
};

}  // namespace client
