#include "client/start/GameEnter.h"

#include "client/actor/ThingUtil.h"
#include "client/camera/CameraShake.h"
#include "client/config/ConfigManager.h"
#include "client/config/LangDefine.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/OutLog.h"
#include "client/core/ServerConfig.h"
#include "client/core/SessionState.h"
#include "client/data/PlayerData.h"
#include "client/effect/EffectManager.h"
#include "client/lua/LuaManager.h"
#include "client/media/AudioManager.h"
#include "client/net/ConnectionManager.h"
#include "client/net/ProxyManager.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/UnpackFileManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/FontLoadParam.h"
#include "client/resource/holders/ShaderMananger.h"
#include "client/resource/loader/LoadManager.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/light/ModelLightManager.h"
#include "client/sdk/BatteryUtils.h"
#include "client/sdk/DeviceQuality.h"
#include "client/sdk/SDKInterface.h"
#include "client/start/StartFile.h"
#include "client/ui/controls/MyUISettings.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "client/update/CWebUpdateResMgr.h"
#include "client/update/Version.h"
#include "client/world/KeyBoardEvent.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/device/Screen.h"
#include "engine/net/WebRequest.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "engine/render/ShaderValues.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace client {
namespace {

constexpr const char* fontNames[] = {MyUISettings::FONT_DEFAULT_NAME, MyUISettings::FONT_NAME1,
                                     MyUISettings::FONT_NAME2, MyUISettings::FONT_NAME3};
constexpr int maxFontTries = 3;

const StartFile updateControlFile{
    [] { return CWebUpdateDefine::updateControlFile(); }, 5, {"ShowVersion", "CheckAllow"}};

constexpr const char* loginWindowNames[] = {WindowDefine::StartWindow,        WindowDefine::LoginWindow,
                                            WindowDefine::ServerSelectWindow, WindowDefine::ServerListWindow,
                                            WindowDefine::SelectRoleWindow,   WindowDefine::CreateRoleWindow};

constexpr float fpsMeasurementSeconds = 1;
constexpr std::int32_t checkingForUpdateTextId = 13;

void showUpdateProgress(std::int32_t percent) {
    LoadingScreenData::show(100, percent, LangDefine::getValue(checkingForUpdateTextId),
                            LoadingScreenData::LOADING_RES);
}

}  // namespace

void GameEnter::onCreated() {
    _instance = this;
    engine::Application& application = engine::Application::getInstance();
    engine::log::info("data {}, persistent {}, packaged {}", application.dataPath(),
                      application.persistentDataPath(), application.packagedAssetsPath());
    application.runInBackground = true;
    application.targetFrameRate = 45;
    ServerConfig::resetServer();
    if (const std::string& root = UrlManager::serverRootPath(); !root.empty()) {
        UrlManager::FIX_RESNAME = root;
        UrlManager::FIX_RESOURCE = "/" + root;
        engine::log::info("resource folder {}", root);
    }
}

void GameEnter::onStarted() {
    DeviceQuality::SetPBREnable(true);
    if (engine::platform() != engine::Platform::other) {
        object().add<BatteryUtils>();
        if (const auto cameraRoot = ContainerUtil::getConainer("camRoot2"))
            cameraRoot->getOrAdd<CameraShake>();
    }
    requestUpdateFiles();
    loadGameFont();
    showUpdateProgress(5);
    if (engine::platform() == engine::Platform::android || engine::isApple()) return;
    openWindow(WindowDefine::OperateAlertWindow);
    if (!engine::isWindows()) return;
    PlayerData::getInstance().phpData.initDefaultData();
    object().add<KeyBoardEvent>();
}

/// Requests the first files of the update early, so that they arrive while the fonts are loading.
void GameEnter::requestUpdateFiles() {
    if (engine::platform() != engine::Platform::android) return;
    controlFileDownload = run(updateControlFile.fetch(updateControl));
    LoadManager::getInstance().LoadJson(CWebUpdateDefine::serverVersionFile(), {},
                                        CWebUpdateResMgr::versionFileOptions());
}

void GameEnter::loadGameFont() {
    engine::Screen::getInstance().neverSleeps = true;
    resetCam();
    DeviceQuality::AppQuality();
    UrlManager::initLocalResPath();
    object().add<OutLog>();
    PlayerData::getInstance().uiShowState = 1;
    MsgUtil::addEventListener(EventNames::FILE_PACK_INIT, {this, &GameEnter::enterUpdate});
    MsgUtil::addEventListener(EventNames::UI_SHOW_STATE, {this, &GameEnter::onUIStateChange});
    MsgUtil::addEventListener(EventsDefine::UPDATE_END, {this, &GameEnter::onUpdateEnd});
    engine::shaderGlobals::set("_showShadow", 0.0f);
    loadCurrentFont();
}

void GameEnter::resetCam() {
    const auto camera = ContainerUtil::getConainer("Main Camera");
    camera->parent(ContainerUtil::getConainer("camRoot2"));
    auto& streaming = camera->getOrAdd<engine::TextureStreaming>();
    streaming.mipBias(1);
    streaming.enabled(true);
    ModelLightManager::instance().resetModelLight();
    GlobalVar::showUIRoot(false);
}

void GameEnter::onGameInfoLoaded(const engine::WebRequest& request) {
    const std::string& address = request.address();
    engine::runGuarded(address, [&] {
        UnpackFileManager::getInstance().initUnPInfo(engine::Json::read(
            UrlManager::isEncryptUrl(address) ? UrlManager::ResDecryptEx(request.bytes(), address)
                                              : request.bytes()));
    });
}

void GameEnter::loadCurrentFont() {
    if (currentFontIndex == std::size(fontNames)) return checkDoEnter();
    LoadManager::getInstance().LoadFont(CWebUpdateDefine::getInlayFontByName(fontNames[currentFontIndex]),
                                        {this, &GameEnter::onFontLoaded},
                                        {.errorFun = {this, &GameEnter::onFontError}});
}

void GameEnter::loadNextFont() {
    ++currentFontIndex;
    currentFontFailureCount = 0;
    loadCurrentFont();
}

void GameEnter::onFontLoaded(LoadRequest& request, const engine::Value& /*obj*/) {
    const auto holder =
        std::dynamic_pointer_cast<FontLoadParam>(LoadManager::getInstance().getResource(request, "main"));
    if (holder && holder->font())
        MyUISettings::setFontRes(holder->font());
    else
        engine::log::error("there is no font in {}", request.url());
    loadNextFont();
}

void GameEnter::onFontError(LoadRequest& request) {
    // GameEnter retries the font itself, so LoadManager must not retry it as well.
    LoadManager::getInstance().removeErrorMapUrl(request.url());
    if (++currentFontFailureCount < maxFontTries) return loadCurrentFont();
    engine::log::error("going on without the font {}", request.url());
    loadNextFont();
}

void GameEnter::checkDoEnter() {
    const bool needsUnpacking = UnpackFileManager::getInstance().bNeedUnP();
    engine::log::info("checkDoEnter {}", engine::toText(needsUnpacking));
    if (needsUnpacking)
        UnpackFileManager::getInstance().unpackToLocal();
    else
        enterUpdate({});
}

void GameEnter::enterUpdate(const engine::Value& /*eventData*/) {
    showUpdateProgress(25);
    if (engine::platform() == engine::Platform::android)
        run(loadUpdateControlFile());
    else
        CWebUpdateResMgr::getInstance().checkWebUpdate();
}

engine::Routine GameEnter::loadUpdateControlFile() {
    co_await controlFileDownload;
    bool needsUpdate = true;
    if (updateControl.isNull()) {
        engine::log::warn("下载热更新控制文件失败：{}", CWebUpdateDefine::updateControlFile());
    } else {
        const bool isUpdateAllowed = updateControl["CheckAllow"].toInt64() > 0;
        needsUpdate = isUpdateAllowed && Version::SHOW_VERSION_NUM >= updateControl["ShowVersion"].toInt64();
        engine::log::info(
            "update_control.txt  content :{} Version.SHOW_VERSION_NUM :{} , isOpenedUpdateControl:{}",
            updateControl.write(), Version::SHOW_VERSION_NUM, engine::toText(isUpdateAllowed));
    }
    if (needsUpdate)
        CWebUpdateResMgr::getInstance().checkWebUpdate();
    else
        CWebUpdateResMgr::getInstance().skipCheckUpdate();
}

void GameEnter::onUpdateEnd(const engine::Value& /*eventData*/) {
    engine::runGuarded("the width of the notch", &SDKInterface::GetDeviceNotchHigh);
    if (bEnterUpdateEnd) return openStartWindow();
    bEnterUpdateEnd = true;
    if (!GlobalVar::useLoginScene) openWindow(WindowDefine::LoginBgWindow);
    ShaderMananger::getInstance().init();
    ProxyManager::initProxy();
    LuaManager::getInstance().init();
    ConfigManager::getInstance().loadFirstFileList();
}

/// Opens the start window, unless a window of the login is open already. Does nothing while the first tables
/// are loading, because ConfigManager opens the start window once they are loaded.
void GameEnter::openStartWindow() {
    if (!ConfigManager::getInstance().firstConfigLoaded) return;
    LoadingScreenData::hide();
    const auto isShowing = [](const char* name) {
        return WindowMananger::getInstance().isWindowShowing(name);
    };
    if (std::ranges::any_of(loginWindowNames, isShowing)) return;
    if (!GlobalVar::useLoginScene) openWindow(WindowDefine::LoginBgWindow);
    AudioManager::play("LOGIN_WIN_BG");
    openWindow(WindowDefine::StartWindow);
}

void GameEnter::onUIStateChange(const engine::Value& /*eventData*/) {
    PlayerData& player = PlayerData::getInstance();
    const auto sessionPhase = SessionState::phase();
    const bool isAtLogin =
        sessionPhase == SessionState::Phase::login || sessionPhase == SessionState::Phase::connectionLost;
    // This event shows the user interface if it is hidden, and hides it if it is visible. Scripts that have
    // hidden it raise the event to show it again. If the client has already shown it for the login, this
    // function ignores the event.
    if (std::exchange(player.hasShownUiForLogin, false) && isAtLogin) return;
    std::int32_t& state = player.uiShowState;
    state = 1 - state;
    object().get<OutLog>()->enabled(state == 1);
    ContainerUtil::getConainer("Camera")->get<engine::Camera>()->enabled(state == 1);
    ThingUtil::instance().updateNameState(Scene3DManager::instance().curShowSceneId());
}

void GameEnter::onFixedStep() {
    GlobalVar::frameStartTime = engine::Clock::getInstance().realTime();
    EffectManager::getInstance().playCollectedEffect();
}

void GameEnter::onUpdate() {
    getFps();
    LoadManager::getInstance().OnFrame();
    ConnectionManager::getInstace().onBagTimer();
}

void GameEnter::getFps() {
    const float frameTime = engine::Clock::getInstance().frameTime();
    if (frameTime == 0) return;  // the game is paused
    ++frameCount;
    passedTime += frameTime;
    if (passedTime < fpsMeasurementSeconds) return;
    fps = static_cast<float>(frameCount) / passedTime;
    frameCount = 0;
    passedTime = 0;
}

void GameEnter::onQuit() {
    engine::log::warn("{} App Quit", engine::Clock::getInstance().realTime());
    GlobalVar::isAppQuit = true;
    LuaManager::getInstance().dispose();
}

}  // namespace client
