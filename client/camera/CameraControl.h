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

/// Moves the scene object "camRoot", to which the main camera is attached. camRoot follows an actor or a
/// point, and the camera orbits camRoot. Only one of these moves camRoot at a time, the first one that is
/// active:
///
/// 1. a room of the main hall, which has its own camera position,
/// 2. a skill, while GlobalVar::isMovingCam is set,
/// 3. a glide to another position,
/// 4. the actor or point that camRoot follows.
///
/// Instance() adds this component to each new "camRoot". It is disabled until it has something to follow.
/// Positions are in world coordinates, angles in degrees. Main thread only.
class CameraControl : public engine::Component {
public:
    /// Null while the scene has no object "camRoot".
    static engine::Handle<CameraControl> Instance();
    /// The camera that draws the world, even while it is disabled. Null if there is none.
    static engine::Handle<engine::Camera> mainCamera();
    /// The animator that moves the main camera, for example during a skill. Null if there is none.
    static engine::Handle<engine::Animator> mainCameraAnimator();
    /// Starts to listen to events. Further calls change nothing.
    void init();

    // What camRoot follows. A null target, or three numbers that are all -1, disables this component.
    void SetFollowTarget(const engine::Handle<engine::Transform>& target);
    void SetFollowTarget(float posX, float posY, float posZ);
    void SetFollowTarget(const engine::Vector3& pos, const std::optional<engine::Vector3>& rot = {});
    engine::Vector3 offsetVec{};             ///< from the followed actor or point to camRoot
    engine::Vector3 fightNormalOffsetVec{};  ///< used instead of offsetVec in a fight
    /// Used instead of the two offsets above after fightingCamOffset(true).
    engine::Vector3 fightOffsetVec{};
    engine::Vector3 fightDefaultRot{0, 325, 0};
    float getOffsetVecY() const { return offsetVec.y; }
    void fightingCamOffset(bool isOn) { _fightingCamOffset = isOn; }
    /// Moves camRoot once per frame, after all onUpdate(). Scripts may call this function, too.
    void onLateUpdate() override;

    /// Lets camRoot glide to a point and stay there, and then raises "TWEEN_CAMERA_CALLBACK". Without `rot`,
    /// the angles of camRoot become 0. A player who is in a room of the main hall leaves that room.
    void tweenCamToPos(const engine::Vector3& pos, const std::optional<engine::Vector3>& rot = {});
    /// Ends the glide of tweenCamToPos() early: camRoot jumps to the end point.
    void setTweenCamCancel();
    float twTime = 0.5f;  ///< duration of a glide in seconds
    /// Stops the movement that the player has started by dragging the camera.
    static void StopCamMove();

    // How the camera orbits camRoot.
    const std::shared_ptr<CameraViewHandle>& cameraViewHandle() const { return m_CameraViewHandle; }
    void rotCamTo(float panAngle, float tiltAngle, std::int32_t steps = 8);

    // The camera settings of a scene. With `force`, the camera turns at once instead of gradually.
    void updateToDefault(std::int32_t sceneId, bool force = true);
    /// Changes how the camera draws the scene, like its field of view, but doesn't move the camera.
    void applyCameraSettings(std::int32_t sceneId);
    /// Changes only the camera's pan angle, tilt angle and distance.
    void updateViewHandle(std::int32_t sceneId, bool force = false);
    /// Moves camRoot and turns the camera as the login scene needs it.
    void checkLoginCameraRoot();

    // Settings of the main camera.
    /// With false the world isn't drawn, and nothing in it can be pressed.
    void setCameraEnable(bool isOn);
    bool camState() const { return _camState; }
    /// With true, the main camera is disabled because another camera draws instead of it. Even
    /// setCameraEnable(true) doesn't enable it then.
    void setCameraSuspended(bool isSuspended);
    /// Sets the field of view for a screen with the default aspect ratio, see MainWinDefine::DEFAULT_WIDTH.
    /// On a screen with a smaller aspect ratio, like a tablet's, a larger field of view keeps the sides of
    /// the scene visible. It is updated when the screen's size changes.
    void SetCameraFieldOfView(float degrees);
    /// Lets the camera draw all layers that belong to the world.
    void setMainCamCullingMask();
    /// With true the device's movements turn the camera, in place of cameraViewHandle(). Without effect when
    /// the camera has no CameraGyroController.
    void setGyroEnable(bool isOn);
    bool isGyroEnable() const { return _isGyroEnable; }

    // Dragging by the player. `pixelsToLeft` and `pixelsDown` say how many pixels the finger has moved since
    // the last call, to the left and down.
    /// Moves the followed point over the ground, if the scene allows it, and raises "CAMERA_CONTROL_MOVE".
    void cameraMoveHorizontal(float pixelsToLeft, float pixelsDown);
    /// Turns camRoot if isCanRotation() is true and FightPlayManager::fightViewType() is 0.
    void SetRotation(float pixelsToLeft, float pixelsDown);
    /// Allows or forbids the player to turn the camera. Forbidding it also removes the custom limits.
    void SetCanRotation(bool isAllowed);
    /// Always false while a skill moves the camera.
    bool isCanRotation() const;
    /// If `limitType` is 2, SetRotation() uses the limits of setCustomCamRotLimit(), otherwise the limits for
    /// fights.
    void setCamRotLimitType(std::int32_t limitType) { _camRotLimitType = limitType; }
    /// Limits the angle around one axis: `rotDir` is 0 for x, 1 for y and 2 for z. If `min` and `max` are 0,
    /// there is no limit.
    void setCustomCamRotLimit(std::int32_t rotDir, float min, float max);
    /// Raises "MsgUtil_showResetCamIcon", so that the scripts show or hide the icon that resets the camera.
    void setShowResetCamIcon(bool isShown);

    // Turning camRoot, at once or within 0.25 s. Both functions end a glide that has begun.
    void resetCamRootRot();
    void rotCamRootTo(const engine::Vector3& rot);

    // The rooms of the main hall, see CameraRooms.cpp. The table "tb_uiroom" says where the hero and the
    // camera stand in each room.
    static constexpr const char* ROOM_CONF = "tb_uiroom";
    std::int32_t curRoomId = 0;  ///< 0 while the player is in the hall itself
    /// The player is entering a room, and can't enter another one meanwhile.
    bool isInEntingRoom = false;
    /// Takes the player to a room. With skipTrans, the picture fades to black, the room is loaded, and the
    /// picture fades in again. Without skipTrans, the scripts make the picture black and then call
    /// afterBlackEff(). At the end, "OPEN_ROOM_DOOR_COMPLETE" is raised with the room's id. If "tb_uiroom"
    /// says that the room is never shown, the event is raised at once, and the player stays where he is.
    void enterMainUIRoom(std::int32_t roomId = 0, bool skipTrans = false, bool showsProgressBar = false);
    void afterBlackEff();
    void afterWhiteEff();
    /// Places the hero, the light and the camera for the current room, if the scene of the hall is shown.
    void setUpCurrentRoom();
    void SetRoomCamPosAndRot();
    /// Hides the rooms that are part of the hall's scene, except the current one.
    void hideOtherRoom() const;
    /// To be called when the player leaves the scene of the hall.
    void exitMainUIScene();

    // In fights whose FightPlayManager::fightViewType() is 1, camRoot turns slowly back and forth unless
    // something else moves it.
    /// Prepares this movement for fights in the given scene, or switches it off if `sceneId` is -1.
    void initFightCameraLoopMove(std::int32_t sceneId);
    /// Pauses the movement (true) or continues it. It is paused at first. During a pause, camRoot stays near
    /// the fighters, with the rotation fightDefaultRot.
    void updateFightCameraLoopMovePause(bool isPaused);

protected:
    void onCreated() override;
    void onPaused() override;
    void onResumed() override;

private:
    /// A range to which values are clamped.
    struct Range {
        float max = 0;
        float min = 0;

        static Range between(float firstBound, float secondBound) {
            return {std::max(firstBound, secondBound), std::min(firstBound, secondBound)};
        }
        bool operator==(const Range&) const = default;
        float clamp(float value) const { return value > max ? max : value < min ? min : value; }
    };
    /// The ranges of the angles around the x, y and z axis, from -180 to 180 degrees.
    using RotationLimits = std::array<Range, 3>;

    struct Glide {
        engine::Vector3 pos;
        engine::Vector3 rot;
        bool hasBegun = false;
    };

    engine::Vector3 curOffset() const;
    void follow(const engine::Vector3& point);
    void updateCameraTween();
    void tweenCamCallBack();
    void stopTurning();
    void initCamOffset();
    void updateCameraEnabled() const;
    void onShowCameraInfo(const engine::Value& argument);
    void onScreenResize(const engine::Value& argument);

    enum class RoomChangeStage : std::uint8_t {
        none,
        darkening,  ///< the picture fades to black
        loading,    ///< the room's model is being loaded
        showing     ///< the picture fades in again
    };
    void SetAfterCamAnimationLoad();
    void prepareRoom();
    engine::Routine loadRoom(std::string url);
    void onRoomLoaded();
    void setUpRoom(const UIRoomConfigData& room);
    /// The room's row in "tb_uiroom" has one field of view for wide screens and one for others.
    void applyRoomFieldOfView();
    void setUpHall();
    void doOpenDoorComplete(std::int32_t roomId);
    void leaveCurrentRoom();
    void showRoomProgress(float percent) const;
    void closeRoomProgress();
    void OnOpenCompleted(float elapsed);

    // What camRoot follows. At most one of the two is set.
    engine::Handle<engine::Transform> followTarget;
    std::optional<engine::Vector3> followPos;

    std::optional<Glide> glide;
    std::optional<FightCameraLoopMove> fightCameraLoopMove;
    const std::shared_ptr<CameraViewHandle> m_CameraViewHandle = engine::make<CameraViewHandle>();
    RotationLimits fightCamRotLimit;
    RotationLimits customCamRotLimit;
    std::int32_t _camRotLimitType = 1;
    bool _isCanRotation = false;
    bool _camState = true;
    bool isCameraSuspended = false;
    float fieldOfView = 0;        ///< as passed to SetCameraFieldOfView(); 0 while a room's value is used
    float fittedFieldOfView = 0;  ///< the camera's field of view, adapted to this screen
    bool _isGyroEnable = false;
    bool _fightingCamOffset = false;
    bool _showResetCamIcon = false;

    RoomChangeStage roomChangeStage = RoomChangeStage::none;
    engine::Routine roomLoadRoutine;
    std::int32_t callBackRoomId = -1;  ///< room id for "OPEN_ROOM_DOOR_COMPLETE"; -1 means curRoomId
    bool bShowProgressBar = false;     ///< a progress bar is shown while the player enters a room
};

}  // namespace client
