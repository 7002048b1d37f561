#include "client/scene/GameWorld.h"

#include "client/actor/ModelPlayer.h"
#include "client/actor/MouseClickEffect.h"
#include "client/actor/ThingUtil.h"
#include "client/camera/CameraControl.h"
#include "client/camera/CameraGyroController.h"
#include "client/config/views/ConfigRow.h"
#include "client/core/ContainerUtil.h"
#include "client/core/DelayManager.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/SessionState.h"
#include "client/data/AnKind.h"
#include "client/login/screens/StartWindow.h"
#include "client/lua/LuaManager.h"
#include "client/net/ConnectionManager.h"
#include "client/resource/UploadManager.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/scene/MapInput.h"
#include "client/scene/PressEffect.h"
#include "client/scene/Scene3DCreater.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/WorldBlur.h"
#include "client/scene/light/ModelLightManager.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKInterface.h"
#include "client/story/ActingManager.h"
#include "client/story/TimeLineUtil.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/WindowMananger.h"
#include "client/world/CalDistanceMananger.h"
#include "client/world/HUDFPS.h"
#include "client/world/TownSceneManager.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/input/Input.h"

#include <utility>

namespace client {
namespace {

std::int32_t toInteger(const engine::Value& value) {
    return engine::tryReadNumber<std::int32_t>(value.text()).value_or(0);
}
bool toBoolean(const engine::Value& value) {
    return engine::tryReadNumber<bool>(value.text()).value_or(false);
}

/// Returns the part of the text before the first `delimiter`. Removes this part and `delimiter` from the
/// text.
std::string_view cutTextBefore(std::string_view& text, std::string_view delimiter) {
    const std::size_t delimiterStart = text.find(delimiter);
    const std::string_view part = text.substr(0, delimiterStart);
    text.remove_prefix(delimiterStart == text.npos ? text.size() : delimiterStart + delimiter.size());
    return part;
}

/// May differ from GlobalVar::mainSceneID, because scripts can replace the main scene.
std::int32_t playerTownSceneId() {
    return LuaConfigUtil::getConfigInt({"tb_global_const", "main_ui_scene", "value"});
}

}  // namespace

const std::vector<GameWorld::Listener>& GameWorld::inGameListeners() {
    static const std::vector<Listener> list{
        {EventsDefine::CONFIG_LOADED, &GameWorld::onConfigLoaded},
        {EventsDefine::SCENE_LOADED, &GameWorld::onSceneLoaded},
        {EventNames::CHECK_DIS, &GameWorld::onCheckDistance},
        {EventNames::SHOW_LOG_CHANGE, &GameWorld::onShowLogChange},
        {EventNames::SHOW_FPS, &GameWorld::onShowFps},
        {EventNames::VIP_LEVEL_UP, &GameWorld::onVipLevelUp},
        {EventNames::NIGHT_PUSH, &GameWorld::onNightPush},
        {EventNames::NEWBIE_GUIDE, &GameWorld::onNewbieGuide},
        {EventNames::GOLD_ARRIVE, &GameWorld::onGoldArrive},
        {EventNames::CLOSE_SOCKET, &GameWorld::onCloseSocket},
    };
    return list;
}

const std::vector<GameWorld::Listener>& GameWorld::permanentListeners() {
    static const std::vector<Listener> list{
        {EventsDefine::SCENE_MAIN_LOADCOMPLETE, &GameWorld::onMainSceneLoaded},
        {EventNames::SCREEN_RESIZE, &GameWorld::checkLiuHai},
        {EventNames::SET_GAUSSIAN_BLUR, &GameWorld::setGaussianBlur},
        {EventNames::CHAPTER_rPassNewPoint, &GameWorld::rPassNewPoint},
    };
    return list;
}

void GameWorld::init() {
    engine::Input& input = engine::Input::getInstance();
    input.isMultiTouch = false;
    initCamera();
    ThingUtil::instance().setScenceShowHide(true);  // a window of the login may have hidden the world
    MapInput::getInstance().init();
    PressEffect::getInstance().init();
    ModelLightManager::instance().initModelLight(ContainerUtil::getConainer("Thing"));
    for (const auto* listeners : {&inGameListeners(), &permanentListeners()})
        for (const auto& [event, handler] : *listeners) MsgUtil::addEventListener(event, {this, handler});
    DelayManager::getInstance().start();

    if (input.gyroscope.isPresent) input.gyroscope.isOn = true;
    if (main_camera) main_camera->object().getOrAdd<CameraGyroController>();
    if (const auto rig = CameraControl::Instance()) rig->setGyroEnable(false);
}

void GameWorld::initCamera() {
    main_camera = CameraControl::mainCamera();
    main_cameraRoot = ContainerUtil::getConainer("camRoot");
    if (const auto rig = CameraControl::Instance()) rig->init();
}

void GameWorld::dispose() {
    ++sessionNumber;
    for (const auto& [event, handler] : inGameListeners())
        MsgUtil::removeEventListener(event, {this, handler});
    MapInput::getInstance().dispose();
    onCheckDistance(false);
    if (const auto rig = CameraControl::Instance()) rig->SetFollowTarget(nullptr);
    ThingUtil::instance().removeAll(0, 0);
    ThingUtil::instance().setScenceShowHide(true);  // a window may have hidden the world
    WorldBlur::getInstance().force(false);          // scripts may have blurred the world
    if (const auto hero = std::exchange(GlobalVar::mainUIModel, nullptr)) hero->dispose();
    ActingManager::getInstance().dispose();
    TimeLineUtil::getInstance().dispose();
    Scene3DManager& scenes = Scene3DManager::instance();
    if (scenes.curShowSceneId() != StartWindow::loginSceneId) scenes.destoryAllScene();
    UploadManager::getInstance().dispose();
    DelayManager::getInstance().dispose();
    PressEffect::getInstance().dispose();
}

// The player enters the game

void GameWorld::onConfigLoaded(const engine::Value& /*argument*/) {
    if (!SessionState::markWorldLoaded()) return;
    checkLiuHai({});
    onEnterGame();
}

void GameWorld::onEnterGame() {
    GlobalVar::announcementContents.clear();
    LuaManager::getInstance().addLuaTimer();
    ++sessionNumber;
    mustShowTownLater = false;
    loadABManifest();
}

/// Loads the list of the bundles that each scene needs. If that fails, the player is asked to try again.
void GameWorld::loadABManifest() {
    const auto self = std::static_pointer_cast<GameWorld>(shared_from_this());
    const auto isStillInGame = [self, startedSession = sessionNumber] {
        return startedSession == self->sessionNumber;
    };
    const auto onLoaded = [=](LoadRequest& request, const engine::Value&) {
        if (isStillInGame()) self->loadABManifestComplete(request);
    };
    const auto onRetry = [=](const engine::Value&) {
        if (isStillInGame()) self->loadABManifest();
    };
    const auto onFailed = [=](LoadRequest& request) {
        // Prevents LoadManager from trying again by itself, because the player is asked instead.
        LoadManager::getInstance().removeErrorMapUrl(request.url());
        if (isStillInGame()) MessageBox::askToRetry(onRetry);
    };
    LoadManager::getInstance().LoadTxt("/abmanifest/MapsDependsInfo.txt", onLoaded, {.errorFun = onFailed});
}

void GameWorld::loadABManifestComplete(LoadRequest& request) {
    engine::log::info("loadABManifestComplete --- ");
    Scene3DManager& scenes = Scene3DManager::instance();
    const HeldFile<JsonLoadParam> dependencyFile(request, "GameWorld");
    if (dependencyFile && dependencyFile->text().find('=') != std::string::npos)
        scenes.sceneDependsDic = readSceneDependencies(dependencyFile->text());
    GlobalVar::mainSceneID = playerTownSceneId();
    engine::log::info("mainScene {}", GlobalVar::mainSceneID);

    const auto dataCenter = LuaManager::getInstance().getTable("DataCenter");
    const auto fightManager = dataCenter.getExact<engine::script::Table>("fightManager");
    const bool isInFight = fightManager && fightManager->getExact<bool>("isInFight").value_or(false);
    const bool isMainSceneHidden = dataCenter.getExact<bool>("hideMainScene").value_or(false);
    if (!isInFight && !isMainSceneHidden)
        return scenes.OpenSceneBySceneId(GlobalVar::mainSceneID, {this, &GameWorld::enterSceneLoaded}, true,
                                         0);

    if (!isInFight)
        engine::runGuarded("FIRST_ENTER_GAME", [] { MsgUtil::callFunc(EventsDefine::FIRST_ENTER_GAME); });
    showTownLater();
}

void GameWorld::enterSceneLoaded(std::int32_t errorId) {
    engine::log::info("---------enterSceneLoaded {}", errorId);
    // Scripts may have shown another scene meanwhile. If they have closed it again, the town is shown.
    const std::int32_t shownSceneId = Scene3DManager::instance().curShowSceneId();
    if (playerTownSceneId() > 0 && shownSceneId > 0 && shownSceneId != playerTownSceneId())
        showTownLater();
    else
        showTown();
    MsgUtil::callFunc(EventsDefine::FIRST_ENTER_GAME);
    SDKInterface::onEnterGame();
    C_GameReported::Instance().reportedData(ReportType::ENTER_SCENE);
}

/// Called if the scripts show another scene before the player's town. Closes the loading screen, which would
/// otherwise stay open until the town is loaded.
void GameWorld::showTownLater() {
    mustShowTownLater = true;
    Scene3DManager::instance().closeLoadingScreen();
}

void GameWorld::onSceneLoaded(const engine::Value& /*sceneId*/) {
    const auto shownScene = Scene3DManager::instance().curShowScene();
    // If the town couldn't be loaded, showTown() tries again, and asks the player if that fails, too.
    if (shownScene && shownScene->sceneId() == playerTownSceneId() && std::exchange(mustShowTownLater, false))
        showTown();
}

/// Opens the player's town, unless it is visible already, and adds its buildings. Then the loading screen
/// closes.
void GameWorld::showTown() {
    TownSceneManager::instance().showTownSceneAndInfo(GlobalVar::roleId, playerTownSceneId(), nullptr);
}

GameWorld::SceneDependencies GameWorld::readSceneDependencies(std::string_view text) {
    SceneDependencies dependencies;
    while (!text.empty()) {
        std::string_view line = cutTextBefore(text, "\r\n");
        if (line.find('=') == line.npos) continue;
        const std::string key(cutTextBefore(line, "="));
        std::vector<std::string> paths;
        do paths.emplace_back(cutTextBefore(line, "|"));
        while (!line.empty());
        dependencies.emplace(key, std::move(paths));  // if a scene has two lines, the first one counts
    }
    return dependencies;
}

void GameWorld::onMainSceneLoaded(const engine::Value& /*argument*/) {
    // The town has finished loading, so the loading screen may close even if the scripts have opened it.
    LoadingScreenData::isShownByScripts = false;
    Scene3DManager::instance().closeLoadingScreen();
    if (ConnectionManager::getInstace().getConnection(Connection::MAIN_SOCKET)->isConnect())
        return MsgUtil::callFunc(EventsDefine::SCENE_MAIN_INITCOMPLETE);
    engine::log::info(
        "onMainSceneLoaded ConnectionManager.getInstace().getConnection(Connection.MAIN_SOCKET).isConnect() "
        "== "
        "false");
}

/// If the width of the phone's notch isn't known yet, reads it from a table with entries like "MODEL|PIXELS".
void GameWorld::checkLiuHai(const engine::Value& /*argument*/) {
    const std::string& model = SDKInfo::PhoneModel;
    if (GlobalVar::screenOffset != 0 || model.empty()) return;
    if (!LuaConfigUtil::hasConfig({"tb_global_const", "liuhai_phone"})) return;
    for (const std::string& phoneEntry :
         TableCell({"tb_global_const", "liuhai_phone", "jsonvalue"}).as<std::vector<std::string>>()) {
        std::string_view remainingEntry = phoneEntry;
        if (cutTextBefore(remainingEntry, "|") != model || remainingEntry.empty()) continue;
        const auto pixels = engine::tryReadNumber<std::int32_t>(cutTextBefore(remainingEntry, "|"));
        if (!pixels) continue;
        WindowMananger::setNotchWidth(*pixels);
        engine::log::info("----checkLiuHai.screenOffset---  {}  {}   {}", model, *pixels,
                          GlobalVar::screenOffset);
        return;
    }
}

// Functions for developers

void GameWorld::onCheckDistance(const engine::Value& on) {
    MapInput::getInstance().checkDis = toBoolean(on);
    CalDistanceMananger::getInstance().startDis(toBoolean(on));
}

void GameWorld::onShowLogChange(const engine::Value& /*argument*/) {
    GlobalVar::mustShowLog = !GlobalVar::mustShowLog;
}

void GameWorld::onShowFps(const engine::Value& /*argument*/) {
    if (main_cameraRoot) main_cameraRoot->getOrAdd<HUDFPS>();
}

// Events that are passed on, mostly to the SDK

void GameWorld::onVipLevelUp(const engine::Value& level) {
    SDKInterface::onVipLevelUp(toInteger(level));
}

void GameWorld::onNightPush(const engine::Value& on) {
    SDKInterface::NightPushEnable(toBoolean(on));
}

void GameWorld::onNewbieGuide(const engine::Value& /*argument*/) {
    SDKInterface::onNewbieGuide();
}

void GameWorld::onGoldArrive(const engine::Value& amount) {
    SDKInterface::onGoldArrive(toInteger(amount));
}

void GameWorld::onCloseSocket(const engine::Value& /*argument*/) {
    ConnectionManager::getInstace().closeAllSocket();
}

void GameWorld::rPassNewPoint(const engine::Value& point) {
    GlobalVar::maxPassPoint = toInteger(point);
}

// Blur and effects

void GameWorld::initBlurVolume() {
    WorldBlur::getInstance().init();
}

void GameWorld::checkBlurEffect(bool on, bool force) {
    WorldBlur::getInstance().show(on, force);
}

void GameWorld::setBlurVolumeValue(float grabWidth, float grabHeight, float size) {
    WorldBlur::getInstance().setValue(grabWidth, grabHeight, size);
}

void GameWorld::setGaussianBlur(const engine::Value& on) {
    WorldBlur::getInstance().force(on.asBoolean().value_or(false));
}

void GameWorld::onWinChangeDestroyEff(const std::string& /*winName*/) {
    PressEffect::getInstance().fadeOut();
}

void GameWorld::removeCamMoveTween() {
    MapInput::getInstance().removeCamMoveTween();
}

void GameWorld::showMouseClickEffect(float x, float y, float z) {
    ThingUtil& things = ThingUtil::instance();
    if (!things.getThingById(MouseClickData::MOUSE_EFFECT_ID)) {
        const auto data = engine::make<MouseClickData>();
        data->kind = AnKind::MOUSE_EFFECT;
        data->roleId = MouseClickData::MOUSE_EFFECT_ID;
        things.addMouseEffect(Scene3DManager::instance().curShowSceneId(), data);
    }
    things.getThingById(MouseClickData::MOUSE_EFFECT_ID)->setPosPoint(x, y, z);
}

}  // namespace client
