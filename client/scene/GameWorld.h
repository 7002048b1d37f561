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

/// The world of a player who has entered the game: it opens the main scene, and hears his finger on the map.
/// There is one for the whole process, which each entry starts anew. Main thread only.
class GameWorld : public engine::Shared {
public:
    void init();
    void dispose();

    /// What the player sees the world with, and the rig that it hangs on. Before the login they are known
    /// from the first scene on that a script opens.
    static inline engine::Handle<engine::Camera> main_camera;
    static inline engine::Handle<engine::SceneObject> main_cameraRoot;
    static void initCamera();

    // The blur behind a window that wants all attention.
    static void initBlurVolume();
    static void checkBlurEffect(bool on, bool force);
    static void setBlurVolumeValue(float grabWidth, float grabHeight, float size);

    static void onWinChangeDestroyEff(const std::string& winName);
    /// Nothing of a drag moves the camera any more.
    static void removeCamMoveTween();
    /// Marks a place on the ground, in units of the map.
    static void showMouseClickEffect(float x, float y, float z);

    /// Which bundles the bundle of a scene needs: lines "maps/town/town.ab=maps/stones.ab|maps/trees.ab".
    using SceneDepends = std::map<std::string, std::vector<std::string>>;
    static SceneDepends readSceneDepends(std::string_view text);

private:
    // What it hears.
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
    void stayElsewhere();
    static void showTown();

    using Handler = void (GameWorld::*)(const engine::Value&);
    struct Listening {
        std::string_view event;
        Handler handler;
    };
    static const std::vector<Listening>& whileInGame();
    static const std::vector<Listening>& always();

    std::uint32_t entry = 0;        ///< leaving counts, too
    bool townAwaitsPlayer = false;  ///< the scripts have led him elsewhere first
};

}  // namespace client
