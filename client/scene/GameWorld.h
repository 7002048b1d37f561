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

/// The world of a player who has entered the game. Opens the main scene, and starts the input on the map.
/// There is only one object: init() is called at each entry into the game, dispose() at each logout. Main
/// thread only.
class GameWorld : public engine::Shared {
public:
    void init();
    void dispose();

    /// The camera that shows the world, and the rig that carries it. Empty until a scene is opened or the
    /// player enters the game.
    static inline engine::Handle<engine::Camera> main_camera;
    static inline engine::Handle<engine::SceneObject> main_cameraRoot;
    static void initCamera();

    // The blur of the world behind windows.
    static void initBlurVolume();
    static void checkBlurEffect(bool on, bool force);
    static void setBlurVolumeValue(float grabWidth, float grabHeight, float size);

    static void onWinChangeDestroyEff(const std::string& winName);
    /// Ends the player's drag of the camera, and its gliding after a drag.
    static void removeCamMoveTween();
    /// Marks a place on the ground, in units of the map.
    static void showMouseClickEffect(float x, float y, float z);

    /// Which bundles the bundle of a scene needs: lines "maps/town/town.ab=maps/stones.ab|maps/trees.ab".
    using SceneDepends = std::map<std::string, std::vector<std::string>>;
    static SceneDepends readSceneDepends(std::string_view text);

private:
    // Listeners of events.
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
    void deferTown();
    static void showTown();

    using Handler = void (GameWorld::*)(const engine::Value&);
    struct Listening {
        std::string_view event;
        Handler handler;
    };
    static const std::vector<Listening>& inGameListeners();
    static const std::vector<Listening>& always();

    std::uint32_t entry = 0;      ///< counts entries and logouts, so that late callbacks are ignored
    bool isTownDeferred = false;  ///< the scripts have shown the player another scene first
};

}  // namespace client
