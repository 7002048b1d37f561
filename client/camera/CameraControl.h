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

/// The rig that the camera of the world hangs on, at "camRoot". It follows an actor or a point, and the
/// camera orbits it. Only one of these moves the rig at a time, the first one that is active:
///
/// 1. a room of the main hall, which has its own place for the camera,
/// 2. a skill, while GlobalVar::isMovingCam is set,
/// 3. a glide to another place,
/// 4. the actor or point that it follows.
///
/// Each "camRoot" gets one on first use. It is switched off until it follows something. Positions are those
/// of the scene, angles in degrees. Main thread only.
class CameraControl : public engine::Component {
public:
    /// None while there is no "camRoot": then nothing is to be done.
    static engine::Handle<CameraControl> Instance();
    /// Also while it is switched off.
    static engine::Handle<engine::Camera> mainCamera();
    /// The animator that moves the main camera during a skill or a flight, if there is one.
    static engine::Handle<engine::Animator> mainAnimator();
    /// Starts to listen to events. Further calls change nothing.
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

    /// Glides to a point, raises "TWEEN_CAMERA_CALLBACK" and stays there. Without `rot` its angles become 0.
    /// A player in a room of the main hall leaves that.
    void tweenCamToPos(const engine::Vector3& pos, const std::optional<engine::Vector3>& rot = {});
    /// Ends a glide: the rig is at its end at once.
    void setTweenCamCancel();
    float twTime = 0.5f;  ///< that a glide takes, in seconds
    /// Stops the followed point, when a drag on the map moves it or has left it moving.
    static void StopCamMove();

    // The camera's orbit around the rig.
    const std::shared_ptr<CameraViewHandle>& cameraViewHandle() const { return m_CameraViewHandle; }
    void rotCamTo(float panAngle, float tiltAngle, std::int32_t steps = 8);

    // How a scene is seen. Forced, the camera is there at once.
    void updateToDefault(std::int32_t sceneId, bool force = true);
    /// Only how the camera draws the scene, not where it stands.
    void applyCameraSettings(std::int32_t sceneId);
    /// Pan, tilt and distance alone.
    void updateViewHandle(std::int32_t sceneId, bool force = false);
    /// The camera stands as the login wants it, wherever the player was before.
    void checkLoginCameraRoot();

    // The camera itself.
    /// With false the world isn't drawn, and nothing in it can be pressed.
    void setCameraEnable(bool val);
    bool camState() const { return _camState; }
    /// With true another camera draws in its place, and it stays off whatever setCameraEnable() says.
    void suspendCamera(bool behindAnother);
    /// On a screen that is narrower than the design the view gets wider, also when the screen changes later.
    void SetCameraFieldOfView(float val);
    /// Lets the camera draw all layers that belong to the world.
    void setMainCamCullingMask();
    /// With true the device's movements turn the camera, in place of cameraViewHandle(). Without effect when
    /// the camera has no CameraGyroController.
    void setGyroEnable(bool val);
    bool isGyroEnable() const { return _isGyroEnable; }

    // The player's drags, in pixels since the last sample: to the left and down.
    /// Moves the followed point over the ground, if the scene allows it, and raises "CAMERA_CONTROL_MOVE".
    void cameraMoveHorizontal(float posx, float posz);
    /// Turns the rig, if isCanRotation().
    void SetRotation(float posx, float posz);
    /// Forbidding it forgets the custom limits.
    void SetCanRotation(bool b);
    /// Not while a skill moves the camera.
    bool isCanRotation() const;
    /// 2: the custom limits count, otherwise those of the fights.
    void setCamRotLimitType(std::int32_t t) { _camRotLimitType = t; }
    /// Of the x, y or z axis (0 to 2); two zeros are no limit.
    void setCustomCamRotLimit(std::int32_t rotDir, float min, float max);
    /// Raises "MsgUtil_showResetCamIcon", by which the scripts can show or hide the icon.
    void setShowResetCamIcon(bool b);

    // Turning the rig, at once or within a moment. A glide ends with it.
    void resetCamRootRot();
    void rotCamRootTo(const engine::Vector3& rot);

    // The rooms of the main hall, see CameraRooms.cpp. Rows of this table tell where hero and camera stand.
    static constexpr const char* ROOM_CONF = "tb_uiroom";
    std::int32_t curRoomId = 0;   ///< 0: the hall
    bool isInEntingRoom = false;  ///< the player is on his way to a room, and can't enter another one
    /// The picture fades to black and back, then "OPEN_ROOM_DOOR_COMPLETE" comes with the room. For a room
    /// that is never shown, see UIRoomConfigData, the event comes at once and the player stays where he is.
    /// Without skipTrans the scripts darken the picture, and then call afterBlackEff().
    void enterMainUIRoom(std::int32_t roomId = 0, bool skipTrans = false, bool _bShowProgressBar = false);
    void afterBlackEff();
    void afterWhiteEff();
    /// Hero, light and camera are where this room wants them, if the scene of the hall is shown.
    void setUpCurrentRoom();
    void SetRoomCamPosAndRot();
    /// Hides the rooms that are part of the hall's scene, except the current one.
    void hideOtherRoom() const;
    /// To be called when the player leaves the scene of the hall.
    void exitMainUIScene();

    // In fights of view type 1 the rig swings to and fro while nobody else moves it.
    /// Prepares that for the fights of this scene. With -1, and in fights of another type, it never swings.
    void initFightCameraLoopMove(std::int32_t sceneId);
    /// The swinging begins paused. In a pause the rig stands at the fighters, turned by fightDefaultRot.
    void updateFightCameraLoopMovePause(bool b);

protected:
    void onCreated() override;
    void onPaused() override;
    void onResumed() override;

private:
    /// The range in which a value is held.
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
    /// Sets the field of view that the room's row has for this screen.
    void applyRoomFieldOfView();
    void setUpHall();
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
    bool isCameraSuspended = false;
    float fieldOfView = 0;      ///< that was asked for; 0: as the room wants it
    float fieldOfViewHere = 0;  ///< what it has become on this screen
    bool _isGyroEnable = false;
    bool _fightingCamOffset = false;
    bool _showResetCamIcon = false;

    RoomMove roomMove = RoomMove::none;
    engine::Routine roomLoading;
    std::int32_t callBackRoomId = -1;  ///< id that the event tells in place of the shown room's; -1 for none
    bool bShowProgressBar = false;     ///< while the player goes to a room
};

}  // namespace client
