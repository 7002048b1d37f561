#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/math/Rect.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

namespace engine {
class BoxCollider;
class Date;
class EventCamera;
class SceneObject;
}  // namespace engine

namespace client {

class GameWorld;
class ModelPlayer;
template <class Message>
class ProtoList;
class ProtoGateRole;

/// State that the client's C++ code shares with the scripts. Scripts also see the members of SessionState in
/// this class. Main thread only, except isAppQuit.
class GlobalVar : public engine::Permanent {
public:
    // The connection.
    static inline float sendHeartTime = -1;  ///< only scripts use it
    static inline bool testHeartBeat = false;
    static inline float socket_time = -1;       ///< seconds from the latest request to its answer
    static inline float socket_send_time = -1;  ///< real time at which the unanswered request was sent

    // The login and the role.
    static inline std::int32_t serverOrderCount = 0;  ///< how many players are in front in the login queue
    static inline std::int32_t serverDefaultCareer = 1;
    static inline std::int64_t roleId = 0;
    /// The account's roles, from the login until one of them enters the game.
    static inline std::shared_ptr<const ProtoList<ProtoGateRole>> serverRoleData;
    static inline bool useLoginScene = false;
    static inline bool bShowAnnouncement = false;
    static inline std::string announcementContents;

    // The screen.
    static inline float scaleRatio = 1;
    static inline engine::Rect screenRect;
    static inline std::int32_t screenOffset = 0;  ///< room for the phone's notch, in UI units
    static inline engine::Handle<engine::SceneObject> headContainer;
    static inline bool isFullWindow = false;
    /// The cameras that pass input to the 2D and 3D user interfaces; null if there is no such camera.
    static const engine::Handle<engine::EventCamera>& uiCam2D();
    static const engine::Handle<engine::EventCamera>& uiCam3D();
    static void uiCam2D(const engine::Handle<engine::EventCamera>& camera) { _uiCam2D = camera; }
    static void uiCam3D(const engine::Handle<engine::EventCamera>& camera) { _uiCam3D = camera; }
    /// Shows one of the two user interfaces and hides the other. Does nothing if there is no camera for it.
    static void showUIRoot(bool is2D);
    static void showUIRoot(bool is2D, bool isShow);
    static inline std::int32_t NumberSpriteCreateTimes = 0;
    static inline bool mustShowLog = false;
    static inline bool no_tips = false;  ///< LuaUtil.log() writes to the error log only if this is true
    static inline bool isURP = false;    ///< only scripts use it

    // The world.
    static inline std::shared_ptr<GameWorld> gameWorld;
    static inline std::shared_ptr<ModelPlayer> mainUIModel;  ///< the hero that stands in the main hall
    /// Moves mainUIModel back to the position in its model data, and sets its angle from the config tables.
    static void resetMainModel();
    static inline engine::Handle<engine::BoxCollider> mapClickCollider;
    static inline std::int32_t mainSceneID = 10108;
    static inline std::int32_t mapEnter = 0;      ///< only scripts use it
    static inline bool isMapLoading = false;      ///< set by scripts
    static inline std::int32_t maxPassPoint = 0;  ///< id of the latest stage that the player has finished
    static inline bool bCameraDragRange = true;
    static inline bool isActing = false;     ///< a scripted sequence plays, and blocks input and camera
    static inline bool isMovingCam = false;  ///< a skill moves the camera
    static inline bool testDisablingKeywords = false;

    static inline float frameStartTime = 0;  ///< real time at the start of the latest fixed step
    /// Set once, when the application quits. Downloads read it in their own threads, and stop.
    static inline std::atomic<bool> isAppQuit = false;

    /// Scripts call these two at a request and at its answer, to measure the server's response time.
    static void setSendTime();
    static void setReciveTime();
    static float getSocketTime() { return socket_time == -1 ? 0.5f : socket_time; }

    /// The game server's time, in seconds since 1970. After it was set, it advances with the device's clock.
    static std::int64_t cur_tick();
    static void cur_tick(std::int64_t seconds);
    /// The server's time in the time zone of the device.
    static engine::Date serverTime();
    static std::string serverTimeStr();  ///< "13:05:09"

    /// True when packaged resources can be read as they are, without unpacking them first.
    static bool unpack();
    static constexpr bool IsAppStore() { return false; }

private:
    static inline engine::Handle<engine::EventCamera> _uiCam2D;
    static inline engine::Handle<engine::EventCamera> _uiCam3D;
    static inline std::int64_t _cutTick = 0;
    static inline float _setTime = 0;
};

/// The names under which the player's settings are stored.
struct SettingDefine {
    static constexpr const char* SHIELD_OTHER_SKILL = "SHIELD_OTHER_SKILL";
    static constexpr const char* SHIELD_OTHER_PET = "SHIELD_OTHER_PET";
    static constexpr const char* SHIELD_MYEFFECT = "SHIELD_MYEFFECT";
    static constexpr const char* SHIELD_SCENE_EFFECT = "SHIELD_SCENE_EFFECT";
    static constexpr const char* SHIELD_DROP_NAME = "SHIELD_DROP_NAME";
    static constexpr const char* SHIELD_FRIEND = "SHIELD_FRIEND";
    static constexpr const char* IS_PLAY_MUSIC = "IS_PLAY_MUSIC";
    static constexpr const char* MUSIC_VOLUME = "MUSIC_VOLUME";
    static constexpr const char* IS_PLAY_SOUND = "IS_PLAY_SOUND";
    static constexpr const char* SOUND_VOLUME = "SOUND_VOLUME";
    static constexpr const char* SCREEN_TYPE = "SCREEN_TYPE";
    static constexpr const char* FLUENCY_TYPE = "FLUENCY_TYPE";
    static constexpr const char* SHOW_QUALITY = "SHOW_QUALITY";
    static constexpr const char* SHOW_PLAYER_NUM = "SHOW_PLAYER_NUM";
    static constexpr const char* SHOW_MONSTER_NUM = "SHOW_MONSTER_NUM";
    static constexpr const char* QUALITY_NUM = "QUALITY_NUM";
    static constexpr const char* POST_PROCESS_VOLUME = "POST_PROCESS_VOLUME";
    static constexpr const char* IS_SHOCK = "IS_SHOCK";
    static constexpr const char* PICK_ITEM = "PICK_ITEM";
    static constexpr const char* VOICE_VOLUME = "VOICE_VOLUME";
};

}  // namespace client
