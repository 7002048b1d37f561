#include "client/actor/ModelPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/actor/UIRoomPlayer.h"
#include "client/camera/CameraControl.h"
#include "client/camera/RoomManager.h"
#include "client/config/LanUtil.h"
#include "client/config/views/SceneConfigData.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/loader/AwaitedFile.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/light/ModelLightManager.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "engine/animation/Animator.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/light/Surroundings.h"

#include <algorithm>
#include <utility>

namespace client {

// The functions of CameraControl that take the player from one room of the main hall to the next.

namespace {

constexpr std::int32_t formationRoomId = 8;  // this room shows its own heroes, not the hero of the hall
constexpr std::int32_t loadingTextId = 10033;
constexpr std::int32_t usePostProcessingCommand = 111;  // see PostProcessingCommands.cpp

bool isHallHidden() {
    const auto dataCenter = LuaManager::getInstance().getTable("DataCenter");
    return dataCenter.getExact<bool>("hideMainScene").value_or(false);
}

/// The room's row in the table "tb_uiroom". Null for the hall itself, and for a room that is never shown.
std::shared_ptr<UIRoomConfigData> findShowableRoom(std::int32_t roomId) {
    const auto row = UIRoomConfigData::getConfigDataBysId(roomId);
    return row && !row->bNeverShow() ? row : nullptr;
}

bool hasModel(std::int32_t roomId) {
    return !LuaConfigUtil::getConfigString({CameraControl::ROOM_CONF, roomId, "prefab_src"}).empty();
}

void setAmbientLight(const engine::Colour& colour) {
    engine::Surroundings::current().ambient = colour;
    engine::Surroundings::current().ambientIntensity = 0;
}

}  // namespace

void CameraControl::enterMainUIRoom(std::int32_t roomId, bool skipTrans, bool showsProgressBar) {
    engine::log::info("---enterMainUIRoom {}   {}   {} _isInEntingRoom {} this.callBackRoomId {}", roomId,
                      engine::toText(skipTrans), engine::toText(showsProgressBar),
                      engine::toText(isInEntingRoom), callBackRoomId);
    // The player may enter the next room while the hall still fades in. That fade is ended here.
    if (roomChangeStage == RoomChangeStage::showing && !isInEntingRoom) {
        RoomManager::getInstance().stop();
        doOpenDoorComplete(curRoomId);
    }
    const bool isHidden = isHallHidden();
    if (isInEntingRoom && !isHidden) return engine::log::info("_isInEntingRoom {}", curRoomId);

    const auto row = UIRoomConfigData::getConfigDataBysId(roomId);
    const bool isNeverShown = row && row->bNeverShow();
    callBackRoomId = isNeverShown ? roomId : -1;
    if (isNeverShown) roomId = curRoomId;
    if (isHidden) return doOpenDoorComplete(roomId);
    if (roomId == curRoomId) {
        setUpCurrentRoom();
        return doOpenDoorComplete(roomId);
    }

    // Scripts may have set isInEntingRoom to false while the previous room was still loading. That load is
    // stopped here.
    roomLoadRoutine.stop();
    curRoomId = roomId;
    isInEntingRoom = true;
    roomChangeStage = RoomChangeStage::darkening;
    bShowProgressBar = showsProgressBar;
    // The timer that closes the previous progress bar may still run. It would close the new one, too.
    if (bShowProgressBar)
        FrameTimerManager::getInstance().removeCallback({this, &CameraControl::OnOpenCompleted});
    showRoomProgress(5);
    engine::log::info("skipUIRoomCamTrans{} {}", engine::toText(skipTrans), curRoomId);
    if (skipTrans) SetAfterCamAnimationLoad();
}

void CameraControl::SetAfterCamAnimationLoad() {
    showRoomProgress(10);
    engine::log::info("SetAfterCamAnimationLoad() {}", curRoomId);
    Scene3DManager::instance().showHideSceneContent(true);
    RoomManager::getInstance().PlayChangeRoomFadeBlackEff({this, &CameraControl::afterBlackEff});
}

void CameraControl::afterBlackEff() {
    // If the player has left the hall meanwhile, the picture only fades in again.
    if (roomChangeStage == RoomChangeStage::none)
        return RoomManager::getInstance().PlayChangeRoomFadeWhiteEff();
    if (roomChangeStage != RoomChangeStage::darkening) return;  // a script has called this function twice
    roomChangeStage = RoomChangeStage::loading;
    // Guarded, because the picture must fade in again even if this fails.
    engine::runGuarded("a room of the hall", [this] { prepareRoom(); });
    if (roomLoadRoutine.isDone()) onRoomLoaded();
}

void CameraControl::prepareRoom() {
    setMainCamCullingMask();
    const Scene3DManager& scenes = Scene3DManager::instance();
    ThingUtil& things = ThingUtil::instance();
    things.removeAll(AnKind::UIROOM, GlobalVar::mainSceneID);
    hideOtherRoom();
    if (curRoomId == 0)
        setAmbientLight(SceneConfigData::getConfigDataBySceneId(scenes.curShowSceneId())->enviromentColor());
    else if (!scenes.isInMainScene())
        setAmbientLight({202 / 255.0f, 202 / 255.0f, 202 / 255.0f, 1});

    const auto room = findShowableRoom(curRoomId);
    const bool isPartOfHall = room && scenes.isInMainScene() && ContainerUtil::getConainer(room->modelName());
    if (room && !isPartOfHall && hasModel(curRoomId)) {
        const auto model = things.addUIRoom(GlobalVar::mainSceneID, engine::make<UIRoomData>(room));
        // Called before loadRoom(). Both functions wait for the same file and are notified in this order. So
        // the model is placed before the room is shown.
        model->loadBody();
        roomLoadRoutine = run(loadRoom(model->getBodyUrl()));
    }
    if (!scenes.isInMainScene()) LuaUtil::setValue(usePostProcessingCommand, GlobalVar::mainSceneID);
}

/// If the room's model can't be loaded, the room stays empty.
engine::Routine CameraControl::loadRoom(std::string url) {
    AwaitedFile<M3dLoadParam> modelFile(LoadFileType::MOTOR3D, url, "UIRoom",
                                        {.priority = 50, .keepTime = 0});
    do {
        showRoomProgress(std::min(10 + 98 * modelFile.progress(), 100.0f));
        co_await engine::nextFrame();
    } while (!modelFile.isDone());

    // The picture stays black until the whole room can be drawn. Otherwise its parts would appear one after
    // the other.
    engine::runGuarded("a room of the hall", [this] { setUpCurrentRoom(); });
    constexpr double maxWaitSeconds = 5;
    const engine::Clock& clock = engine::Clock::getInstance();
    const double startSeconds = clock.realSeconds();
    do co_await engine::nextFrame();
    while (!engine::Graphics::isPictureComplete() && clock.realSeconds() < startSeconds + maxWaitSeconds);
    onRoomLoaded();
}

void CameraControl::onRoomLoaded() {
    roomChangeStage = RoomChangeStage::showing;
    if (curRoomId == 0) isInEntingRoom = false;
    // Guarded, because the picture must fade in again even if this fails.
    engine::runGuarded("a room of the hall", [this] { setUpCurrentRoom(); });
    RoomManager::getInstance().PlayChangeRoomFadeWhiteEff({this, &CameraControl::afterWhiteEff});
}

void CameraControl::setUpCurrentRoom() {
    Scene3DManager& scenes = Scene3DManager::instance();
    const auto& hero = GlobalVar::mainUIModel;
    if (hero && curRoomId != formationRoomId) hero->setActive(scenes.isInMainScene());
    if (!scenes.isInMainScene()) return;
    scenes.ShowHideDirectLight(curRoomId == 0);
    if (const auto room = findShowableRoom(curRoomId))
        setUpRoom(*room);
    else if (curRoomId == 0)
        setUpHall();
}

void CameraControl::setUpRoom(const UIRoomConfigData& room) {
    if (const auto& hero = GlobalVar::mainUIModel) {
        const engine::Vector3 heroPosition = room.modelPos();
        hero->setPosition(heroPosition.x, heroPosition.y, heroPosition.z);
        hero->setDir(room.dirY());
    }
    ModelLightManager::instance().setHalSceneDirectionalLightRot(room.hallscene_mainlight_rot());

    applyRoomFieldOfView();
    SetRoomCamPosAndRot();
}

void CameraControl::applyRoomFieldOfView() {
    const auto room = findShowableRoom(curRoomId);
    if (!room) return;
    const auto& screen = engine::Screen::getInstance();
    const bool isScreenWide = static_cast<float>(screen.width()) > 1.5f * static_cast<float>(screen.height());
    const std::int32_t narrowScreenFieldOfView =
        room->room_camera_fov2() > 0 ? room->room_camera_fov2() : room->room_camera_fov();
    engine::log::info("ucd.room_camera_fov2 {}", narrowScreenFieldOfView);
    fieldOfView = 0;
    fittedFieldOfView = static_cast<float>(isScreenWide ? room->room_camera_fov() : narrowScreenFieldOfView);
    mainCamera()->fieldOfView = fittedFieldOfView;
}

void CameraControl::setUpHall() {
    if (const auto animator = mainCameraAnimator()) animator->enabled(false);
    GlobalVar::resetMainModel();
    ModelLightManager::instance().showHideModelMainLight(true);
    updateToDefault(GlobalVar::mainSceneID, true);
}

void CameraControl::SetRoomCamPosAndRot() {
    if (curRoomId == 0 || !Scene3DManager::instance().isInMainScene()) return;
    const auto columnCell = [this](const char* name) { return TableCell({ROOM_CONF, curRoomId, name}); };
    const auto cameraPosition = columnCell("cam_pos").as<engine::Vector3>();
    const auto cameraAngles = columnCell("cam_rot").as<engine::Vector3>();
    TableCell keepsPoseCell = columnCell("dont_init");
    const bool keepsPose = keepsPoseCell.exists() && keepsPoseCell.as<std::int32_t>() == 1;
    // The gyro is switched off and on again, so that it stores the camera's new pose as its rest pose.
    const bool wasGyroEnabled = _isGyroEnable;
    setGyroEnable(false);
    if (!keepsPose) {
        engine::Transform& camera = mainCamera()->transform();
        camera.localPosition({});
        camera.localRotation({});
    }
    stopTurning();
    transform().localPosition(cameraPosition);
    transform().localEuler(cameraAngles);
    setGyroEnable(wasGyroEnabled);
}

void CameraControl::afterWhiteEff() {
    if (roomChangeStage == RoomChangeStage::showing) doOpenDoorComplete(curRoomId);
}

void CameraControl::doOpenDoorComplete(std::int32_t roomId) {
    engine::log::info("-----doOpenDoorComplete {}   {}", roomId, Scene3DManager::instance().curShowSceneId());
    roomChangeStage = RoomChangeStage::none;
    isInEntingRoom = false;
    closeRoomProgress();
    // Raised last, because a listener may enter the next room.
    MsgUtil::callFunc(EventNames::OPEN_ROOM_DOOR_COMPLETE, callBackRoomId == -1 ? roomId : callBackRoomId);
}

void CameraControl::showRoomProgress(float percent) const {
    if (!bShowProgressBar) return;
    LoadingScreenData::show(100, static_cast<std::int64_t>(percent), LanUtil::getValue(loadingTextId),
                            LoadingScreenData::LOADING_NOR);
}

void CameraControl::closeRoomProgress() {
    showRoomProgress(100);
    if (std::exchange(bShowProgressBar, false))
        FrameTimerManager::getInstance().add("onOpenRoomCompleted", 0.3f,
                                             {this, &CameraControl::OnOpenCompleted},
                                             {.repeat = 1, .runsWhilePaused = true});
}

void CameraControl::OnOpenCompleted(float /*elapsed*/) {
    Scene3DManager::instance().closeLoadingScreen();
}

void CameraControl::hideOtherRoom() const {
    if (!Scene3DManager::instance().isInMainScene()) return;
    const auto currentRoom = findShowableRoom(curRoomId);
    for (std::int32_t id = 1; const auto room = UIRoomConfigData::getConfigDataBysId(id); ++id) {
        // A mistake in the row of one room doesn't affect the other rooms.
        engine::runGuarded("a room of the hall", [&] {
            // Compares names and not room ids, because several rooms may use the same object.
            const std::string& name = room->modelName();
            if (const auto roomObject = ContainerUtil::getConainer(name))
                roomObject->shown(currentRoom && currentRoom->modelName() == name);
        });
    }
}

/// Called when the player leaves a room, or stops entering one. If the picture is black, it fades in again
/// now. If it is still fading to black, afterBlackEff() will fade it in again.
void CameraControl::leaveCurrentRoom() {
    if (curRoomId == 0 && !isInEntingRoom) return;
    isInEntingRoom = false;
    curRoomId = 0;
    closeRoomProgress();
    if (std::exchange(roomChangeStage, RoomChangeStage::none) != RoomChangeStage::loading) return;
    roomLoadRoutine.stop();
    RoomManager::getInstance().PlayChangeRoomFadeWhiteEff();
}

void CameraControl::exitMainUIScene() {
    if (const auto animator = mainCameraAnimator()) animator->destroy();
    leaveCurrentRoom();
    setGyroEnable(false);
    ThingUtil::instance().removeAll(AnKind::UIROOM, GlobalVar::mainSceneID);
}

}  // namespace client
