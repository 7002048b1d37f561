#pragma once

#include "engine/core/Shared.h"
#include "engine/render/Camera.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Value;
}

namespace client {

class LoadRequest;

/// The game world of the player's role. Opens the main scene and starts the input on the map. There is only
/// one object: init() is called each time the player enters the game, and dispose() at each logout. Main
/// thread only.
class GameWorld : public engine::Shared {
public:
    void init();
    void dispose();

    /// The camera that shows the world, and the object that carries this camera. Both are empty until a scene
    /// is opened or the player enters the game.
    static inline engine::Handle<engine::Camera> main_camera;
    static inline engine::Handle<engine::SceneObject> main_cameraRoot;
    static void initCamera();

    // These functions blur the 3D world behind the windows of the user interface, see WorldBlur.
    static void initBlurVolume();
    static void checkBlurEffect(bool on, bool force);
    static void setBlurVolumeValue(float grabWidth, float grabHeight, float size);

    static void onWinChangeDestroyEff(const std::string& winName);
    /// Stops the camera if a drag moves it, or if it still glides after a drag.
    static void removeCamMoveTween();
    /// Shows the click effect at a point on the ground, in units of the map.
    static void showMouseClickEffect(float x, float y, float z);

    /// For the bundle of each scene, the other bundles that it needs. readSceneDependencies() reads them from
    /// lines like "maps/town/town.ab=maps/stones.ab|maps/trees.ab", separated by "\r\n".
    using SceneDependencies = std::map<std::string, std::vector<std::string>>;
    static SceneDependencies readSceneDependencies(std::string_view text);

private:
    // Listeners for events.
    void onConfigLoaded(const engine::Value& argument);
    void onSceneLoaded(const engine::Value& sceneId);
    void onMainSceneLoaded(const engine::Value& argument);
    void checkLiuHai(const engine::Value& argument);
    void onCheckDistance(const engine::Value& on);
    void onShowLogChange(const engine::Value& argument);
    void onShowFps(const engine::Value& argument);
    void onVipLevelUp(const engine::Value& level);
    void onNightPush(const engine::Value& on);
    void onNewbieGuide(const engine::Value& argument);
    void onGoldArrive(const engine::Value& amount);
    void onCloseSocket(const engine::Value& argument);
    void setGaussianBlur(const engine::Value& on);
    void rPassNewPoint(const engine::Value& point);

    void onEnterGame();
    void loadABManifest();
    void loadABManifestComplete(LoadRequest& request);
    void enterSceneLoaded(std::int32_t errorId);
    void showTownLater();
    static void showTown();

    using Handler = void (GameWorld::*)(const engine::Value&);
    struct Listener {
        std::string_view event;
        Handler handler;
    };
    static const std::vector<Listener>& inGameListeners();
    static const std::vector<Listener>&
    permanentListeners();  ///< listeners that stay registered after a logout

    /// Changes when the player enters or leaves the game, so that late callbacks are ignored.
    std::uint32_t sessionNumber = 0;
    bool mustShowTownLater = false;  ///< the scripts have opened another scene before the town
};

}  // namespace client
