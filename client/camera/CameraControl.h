#pragma once

#include "client/camera/CameraViewHandle.h"
#include "client/camera/FightCameraLoopMove.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace engine {
class Animator;
class Camera;
class Value;
}  // namespace engine

namespace client {

class UIRoomConfigData;

/// The rig that the camera of the world hangs on, at "camRoot". It stands where an actor or a point is that
/// it follows, and the camera orbits it. Only one at a time moves the rig, the first of these that wants to:
///
/// 1. a room of the main hall, which has its own place for the camera,
/// 2. a skill, while GlobalVar::isMovingCam is set,
/// 3. a glide to another place,
/// 4. what it follows.
///
/// Each "camRoot" gets one on first use. It is switched off until it follows something. Positions are those
/// of the scene, angles in degrees. Main thread only.
class CameraControl : public engine::Component {
public:
    /// None while there is no "camRoot": then nothing is to be done.
    static engine::Handle<CameraControl> Instance();
    /// Also while it is switched off.
    static engine::Handle<engine::Camera> mainCamera();
    /// What moves it during a skill or a flight; none otherwise.
    static engine::Handle<engine::Animator> mainAnimator();
    /// Listens to the developers' "SHOW_CAM_INFO", once however often it is called.
    void init();

    // Following. None, or (-1, -1, -1), switches the rig off.
    void SetFollowTarget(const engine::Handle<engine::Transform>& target);
    void SetFollowTarget(float posX, float posY, float posZ);
    void SetFollowTarget(const engine::Vector3& pos, const std::optional<engine::Vector3>& rot = {});
    engine::Vector3 offsetVec{};             ///< from what it follows to the rig
    engine::Vector3 fightNormalOffsetVec{};  ///< the same in a fight
    engine::Vector3 fightOffsetVec{};        ///< the same while `fightingCamOffset` is on
    engine::Vector3 fightDefaultRot{0, 325, 0};
    float getOffsetVecY() const { return offsetVec.y; }
    void fightingCamOffset(bool on) { _fightingCamOffset = on; }
    /// After the updates of each frame. Scripts may call it, too.
    void onLateUpdate() override;

    /// Glides to a point and then stays there: "TWEEN_CAMERA_CALLBACK". Without angles it turns to zero. It
    /// leaves a room of the main hall.
    void tweenCamToPos(const engine::Vector3& pos, const std::optional<engine::Vector3>& rot = {});
    /// The rig is at the end of its glide at once.
    void setTweenCamCancel();
    float twTime = 0.5f;  ///< that a glide takes, in seconds
    /// What a drag on the map left, which still moves the followed point.
    static void StopCamMove();

    // The camera's orbit around the rig.
    const std::shared_ptr<CameraViewHandle>& cameraViewHandle() const { return m_CameraViewHandle; }
    void rotCamTo(float panAngle, float tiltAngle, std::int32_t steps = 8);

    // How a scene is seen. Forced, the camera is there at once.
    void updateToDefault(std::int32_t sceneId, bool force = true);
    /// Only what the camera draws, wherever it stands.
    void seeScene(std::int32_t sceneId);
    /// Pan, tilt and distance alone.
    void updateViewHandle(std::int32_t sceneId, bool force = false);
    /// The camera stands as the login wants it, wherever the player was before.
    void checkLoginCameraRoot();

    // The camera itself.
    /// Nobody sees the world, nor can it be pressed.
    void setCameraEnable(bool val);
    bool camState() const { return _camState; }
    /// While another camera is seen in its place it draws nothing, whatever setCameraEnable() says.
    void standBack(bool behindAnother);
    /// Wider on a screen that is narrower than the design, where the UI shrinks, also when it gets so later.
    void SetCameraFieldOfView(float val);
    /// It sees all that belongs to the world.
    void setMainCamCullingMask();
    /// The device's movements turn the camera, if it can do that, and nobody else does.
    void setGyroEnable(bool val);
    bool isGyroEnable() const { return _isGyroEnable; }

    // The player's drags, in pixels since the last sample: to the left and down.
    /// Moves the followed point over the ground, where the scene allows it: "CAMERA_CONTROL_MOVE".
    void cameraMoveHorizontal(float posx, float posz);
    /// Turns the rig, where somebody has allowed it.
    void SetRotation(float posx, float posz);
    /// Forbidding it forgets the custom limits.
    void SetCanRotation(bool b);
    /// Not while a skill moves the camera.
    bool isCanRotation() const;
    /// 2: the custom limits count, otherwise those of the fights.
    void setCamRotLimitType(std::int32_t t) { _camRotLimitType = t; }
    /// Of the x, y or z axis (0 to 2); two zeros are no limit.
    void setCustomCamRotLimit(std::int32_t rotDir, float min, float max);
    /// Tells whoever shows it: "MsgUtil_showResetCamIcon".
    void setShowResetCamIcon(bool b);

    // Turning the rig, at once or within a moment. A glide ends with it.
    void resetCamRootRot();
    void rotCamRootTo(const engine::Vector3& rot);

    // The rooms of the main hall, see CameraRooms.cpp. Rows of this table tell where hero and camera stand.
    static constexpr const char* ROOM_CONF = "tb_uiroom";
    std::int32_t curRoomId = 0;   ///< 0: the hall
    bool isInEntingRoom = false;  ///< then it goes nowhere else
    /// The picture fades to black and back; "OPEN_ROOM_DOOR_COMPLETE" tells the room. For one that is only a
    /// name it comes at once, and the player stays. Without skipTrans the scripts darken the picture, and
    /// then call afterBlackEff().
    void enterMainUIRoom(std::int32_t roomId = 0, bool skipTrans = false, bool _bShowProgressBar = false);
    void afterBlackEff();
    void afterWhiteEff();
    /// Hero, light and camera are where this room wants them, if the scene of the hall is shown.
    void standInRoom();
    void SetRoomCamPosAndRot();
    /// Of the rooms that are part of the hall's scene only this one shows.
    void hideOtherRoom() const;
    /// The scene of the hall is left.
    void exitMainUIScene();

    // In fights of view type 1 the rig swings to and fro while nobody else moves it.
    /// For the fights of this scene; with -1, as in fights of another type, it never does.
    void initFightCameraLoopMove(std::int32_t sceneId);
    /// It begins paused. In a pause the rig stands before the fighters.
    void updateFightCameraLoopMovePause(bool b);

protected:
    void onCreated() override;
    void onPaused() override;
    void onResumed() override;

private:
    /// What a value is held in.
    struct Limit {
        float max = 0;
        float min = 0;

        static Limit between(float one, float other) { return {std::max(one, other), std::min(one, other)}; }
        bool operator==(const Limit&) const = default;
        float hold(float value) const { return value > max ? max : value < min ? min : value; }
    };
    /// For the angles about the x, y and z axis, from -180 to 180.
    using RotLimits = std::array<Limit, 3>;

    struct Glide {
        engine::Vector3 pos;
        engine::Vector3 rot;
        bool hasBegun = false;
    };

    engine::Vector3 curOffset() const;
    void follow(const engine::Vector3& point);
    void keepGliding();
    void tweenCamCallBack();
    void stopTurning();
    void initCamOffset();
    void switchCamera() const;
    void onShowCameraInfo(const engine::Value& argument);
    void onScreenResize(const engine::Value& argument);

    enum class RoomMove : std::uint8_t {
        none,
        darkening,  ///< the picture
        loading,    ///< the model of the room
        showing     ///< the picture comes back
    };
    void SetAfterCamAnimationLoad();
    void prepareRoom();
    engine::Routine loadRoom(std::string url);
    void onRoomLoaded();
    void standIn(const UIRoomConfigData& room);
    /// As wide as its row wants it on this screen.
    void seeRoom();
    void standInHall();
    void doOpenDoorComplete(std::int32_t roomId);
    void leaveRooms();
    void showRoomProgress(float percent) const;
    void closeRoomProgress();
    void OnOpenCompleted(float elapsed);

    // At most one of them.
    engine::Handle<engine::Transform> followTarget;
    std::optional<engine::Vector3> followPos;

    std::optional<Glide> glide;
    std::optional<FightCameraLoopMove> fightCameraLoopMove;
    const std::shared_ptr<CameraViewHandle> m_CameraViewHandle = engine::make<CameraViewHandle>();
    RotLimits fightCamRotLimit;
    RotLimits customCamRotLimit;
    std::int32_t _camRotLimitType = 1;
    bool _isCanRotation = false;
    bool _camState = true;
    bool isBehindAnother = false;
    float fieldOfView = 0;      ///< that was asked for; 0: as the room wants it
    float fieldOfViewHere = 0;  ///< what it has become on this screen
    bool _isGyroEnable = false;
    bool _fightingCamOffset = false;
    bool _showResetCamIcon = false;

    RoomMove roomMove = RoomMove::none;
    engine::Routine roomLoading;
    std::int32_t callBackRoomId = -1;  ///< that is told in place of the one that is shown; -1 for none
    bool bShowProgressBar = false;     ///< while the player goes to a room
};

}  // namespace client
