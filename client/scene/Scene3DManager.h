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

/// The one owner of the game's 3D scenes. Each is opened by its id, a row of "tb_scene", and stays known from
/// then on: once another one has taken its place its files stay, so that going back loads none. One scene is
/// the current one, whose light, camera and look count. Main thread only.
class Scene3DManager : public engine::Permanent {
public:
    static Scene3DManager& instance();

    /// 0 when the scene is there, else Scene3DCreater::LOAD_FAILED.
    using LoadScene3DCompleteDelegate = engine::Callback<void(std::int32_t errorId)>;

    /// Makes it the current one. Id 0 goes back to the last one that was no fight's, or to the town.
    /// `compFunc` is told once the others have gone; whoever asks while the scene is on its way waits with
    /// the others.
    void OpenSceneBySceneId(std::int32_t sceneId, const LoadScene3DCompleteDelegate& compFunc,
                            bool bShowProgressBar, std::int32_t fightRecordId);
    /// For the scripts: calls fun(tab, sceneId, errorId), and again whenever the core shows this scene, until
    /// a script opens it anew.
    void OpenSceneBySceneId(std::int32_t sceneId, const engine::script::Table& tab,
                            const engine::script::Function& fun, bool bShowProgressBar);

    /// Null for one that was never opened, or was dropped.
    std::shared_ptr<Scene3DCreater> getSceneBySceneId(std::int32_t sceneId) const;
    std::shared_ptr<Scene3DCreater> curShowScene() const { return getSceneBySceneId(_curShowSceneId); }
    /// 0 for none.
    std::int32_t curShowSceneId() const { return _curShowSceneId; }
    /// What sounds in the last one for as long as one is there ends.
    void curShowSceneId(std::int32_t sceneId);
    bool isInMainScene() const;

    /// Hides all but the current one. Each of these is done when such a scene has gone.
    std::vector<std::shared_ptr<engine::SceneLoading>> checkSceneShowOrHide() const;
    /// One beside or in place of the current one, which stays the current one while it is shown.
    void checkSceneShowOrHide(std::int32_t sceneId, bool show);

    /// Unless the scripts have shown it, or the current scene is still on its way behind it.
    void closeLoadingScreen() const;

    /// Drops all that is known of it; the main scene stays. Id 0 means the current one.
    void destorySceneBySceneId(std::int32_t sceneId);
    /// The main scene, too.
    void destoryAllScene();

    // These do nothing without a current scene.
    void showSceneMesh(bool val) const;
    void resetShader() const;
    /// All that stands in it, with its lights.
    void showHideSceneContent(bool show) const;
    /// The sun of a scene of kind 2, which scripts switch.
    void ShowHideDirectLight(bool val) const;
    /// Nothing ever stands in the way.
    static void showHideBlockThingInScene(bool /*isShow*/) {}

    /// Scenes have no paths of their own.
    static std::optional<std::vector<engine::Vector3>> findPath(std::int32_t /*sceneId*/,
                                                                const engine::Vector3& /*start*/,
                                                                const engine::Vector3& /*end*/) {
        return std::nullopt;
    }

    /// The bundles that a scene's bundle needs, in their order. All paths are without the first "/".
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
    std::int32_t _curFightRecordId = 0;  ///< whose fight the core opened the latest scene for; 0: none
    std::int32_t _oldShowSceneId = 0;    ///< where id 0 leads
};

}  // namespace client
