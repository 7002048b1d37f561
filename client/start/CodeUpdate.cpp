#include "client/start/CodeUpdate.h"

#include "client/config/LanUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/RecordeBundles.h"
#include "client/core/ServerConfig.h"
#include "client/core/crypto/AESClass.h"
#include "client/login/LoginWindows.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/UploadManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/sdk/BuglyUtil.h"
#include "client/sdk/EnvConfig.h"
#include "client/sdk/SDKInterface.h"
#include "client/sdk/SDKPlatform.h"
#include "client/start/BuildSceneUtil.h"
#include "client/start/FixManager.h"
#include "client/start/GameEnter.h"
#include "client/start/OtherScene.h"
#include "client/start/StartFile.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/WindowMananger.h"
#include "client/update/Version.h"
#include "engine/app/Clock.h"
#include "engine/app/Platform.h"
#include "engine/assets/SceneLoading.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/device/Screen.h"
#include "engine/net/WebRequest.h"
#include "engine/scene/SceneObject.h"

#include <optional>

namespace client {
namespace {

using engine::Json;

constexpr std::int32_t checkingCodeTextId = 105012;
constexpr std::int32_t codeUpdatedTextId = 105013;

/// The start configuration, which is the centre server's answer to "baseClientConfig".
struct BaseClientConfig {
    std::int32_t code;
    std::string msg;
    std::string cdn_url;  ///< the new content server; empty: no change
    std::string res_dir;
    std::int32_t ts;
    std::string switch_scene;  ///< the scene to show in place of the game; empty: none

    /// Throws if the text isn't a JSON object, but for example the login page of a public Wi-Fi.
    explicit BaseClientConfig(const std::string& text) {
        const Json answer = Json::read(text);
        if (!answer.isObject()) throw engine::FormatError("the answer is no JSON object");
        const Json& data = answer["data"];
        code = answer["code"].toInt32();
        msg = answer["msg"].toText();
        cdn_url = data["cdn_url"].toText();
        res_dir = data["res_dir"].toText();
        ts = data["ts"].toInt32();
        switch_scene = data["switch_scene"].toText();
    }
};

const StartFile publishedVersionFile{
    [] { return CWebUpdateDefine::serverVersionFile() + UrlManager::getNewTime(); }, 10, {"dll"}, 0};
const StartFile packagedVersionFile{[] { return CWebUpdateDefine::inlayVersionFile(); }, 10, {"dll"}, 0};

constexpr float secondsUntilRetry = 5;

/// Reads the package's table "gameInfo.os", see UnpackFileManager. The client needs it for the very first
/// file that it loads, a picture. Most packages have no such table.
engine::Routine loadGameInfo() {
    // Creates the file that says whether the package's archives are unpacked. "0" means that they aren't. If
    // the file exists already, it stays as it is.
    if (!engine::isWindows() && !UrlManager::ResourcesRootPath().empty())
        LuaUtil::saveFileToLocale(CWebUpdateDefine::localeUnpackState(), "0", true);
    const auto request = engine::WebRequest::get(UrlManager::GetInlayFilePath(UrlManager::PACK_FILE_NAME));
    co_await request;
    if (request->error().empty()) GameEnter::onGameInfoLoaded(*request);
}

void lockToPortrait() {
    engine::Screen& screen = engine::Screen::getInstance();
    screen.wantedOrientation = engine::ScreenOrientation::automatic;
    screen.allowedOrientations = {
        .portrait = true, .portraitUpsideDown = false, .landscapeLeft = false, .landscapeRight = false};
}

}  // namespace

void CodeUpdate::onCreated() {
    RecordeBundles::getInstance().InitRecorde();
    UrlManager::ReadResKey();
    UrlManager::ReadPandoraBox();
    UrlManager::ReadEpimetheus();
    engine::log::startListening(&BuglyUtil::GameLogCallback);
    engine::log::info("platform {}", engine::platformName());
}

engine::Routine CodeUpdate::start() {
    BuildSceneUtil::buildScene();
    // The windows are created first, so that the client can show messages to the player.
    WindowMananger::getInstance().init();
    registerLoginWindows();
    if (engine::platform() == engine::Platform::android || engine::isApple()) {
        const auto request = engine::WebRequest::get(UrlManager::GetInlayFilePath("sdkConfig.txt"));
        co_await request;
        if (request->error().empty()) SDKInterface::SdkConfig(request->text());
    }
    co_await loadGameInfo();
    ServerConfig::initLocalTest();
    SDKPlatform::Init();
    // This completes the servers' host names, so it must come before any address is built from them.
    ServerConfig::resetServer();
    if (SDKPlatform::CUR_PLATFORM == nosdk)
        Next();
    else
        requestClientConfig(0);
}

void CodeUpdate::requestClientConfig(float /*elapsed*/) {
    UploadManager::getInstance().uploadPhpPost(
        UrlManager::prefixRequestReportUrl(),
        Json::Members{{"func", "baseClientConfig"},
                      {"package", std::to_string(ServerConfig::market)},
                      {"v", Version::SHOW_VERSION}},
        {this, &CodeUpdate::OnBaseClientConfigLoaded}, {this, &CodeUpdate::OnBaseClientConfigLoadError});
}

void CodeUpdate::OnBaseClientConfigLoaded(const std::string& text, const engine::Value& paramObj) {
    engine::log::info("base client configuration: {} bytes", text.size());
    std::optional<BaseClientConfig> config;
    try {
        config.emplace(AESClass::getDecryptPhpContent(text));
    } catch (const engine::FormatError& error) {
        return OnBaseClientConfigLoadError(error.what(), paramObj);
    }
    if (config->code != 1) {
        const std::string reason = fmt::format("错误号：{} , msg:{}", config->code, config->msg);
        engine::log::warn("the centre server refuses the start: {}", reason);
        // Shows the reason, for example that the servers are closed for maintenance, and repeats the request
        // until the server accepts it.
        LoadingScreenData::show(1, 0, reason, LoadingScreenData::LOADING_HOTFIX);
        return FrameTimerManager::getInstance().addDelay(
            "BASE_CLIENT_CONFIG", secondsUntilRetry, {this, &CodeUpdate::requestClientConfig}, {.repeat = 1});
    }

    if (!config->cdn_url.empty()) ServerConfig::cdn_server = config->cdn_url;
    if (!config->res_dir.empty()) UrlManager::CDNResPath = config->res_dir;
    ServerConfig::resetServer();
    UrlManager::serverResourcesPath.clear();
    CWebUpdateDefine::ResetUrl();
    engine::log::info("content server: {}, {}, {}", CWebUpdateDefine::updateControlFile(),
                      CWebUpdateDefine::serverAllFile(), CWebUpdateDefine::serverVersionFile());
    EnvConfig::Instance().enableHDR = config->ts;
    if (config->switch_scene.empty()) return Next();
    run(switchScene(config->switch_scene));
}

engine::Routine CodeUpdate::switchScene(std::string sceneName) {
    try {
        if (!engine::Bundle::findByScene(sceneName)) co_await openSceneBundle(sceneName);
    } catch (const engine::Error& error) {
        engine::log::error("the game goes on in its own scene: {}", error.what());
        co_return Next();
    }
    // If the new scene can be loaded, this object is destroyed with the old scene. Otherwise the usual start
    // goes on.
    engine::SceneLoading::load(sceneName, engine::SceneLoading::LoadMode::inPlaceOfOtherScenes,
                               [self = engine::Handle<CodeUpdate>(this)] {
                                   if (self) return self->Next();
                                   lockToPortrait();
                               });
}

void CodeUpdate::OnBaseClientConfigLoadError(const std::string& text, const engine::Value& /*paramObj*/) {
    engine::log::warn("OnBaseClientConfigLoadError：{}", text);
    Next();
}

void CodeUpdate::Next() {
    engine::log::info("Next {}", engine::toText(UrlManager::serverRes()));
    if (engine::platform() == engine::Platform::android)
        run(checkNeedHotfix());
    else
        gotoAutoUpdate();
}

engine::Routine CodeUpdate::checkNeedHotfix() {
    engine::log::info("checkNeedHotfix True");
    LoadingScreenData::show(200, 200, LanUtil::getValue(checkingCodeTextId), LoadingScreenData::LOADING_CODE);
    // The message stays for at least a second, so that the player can read it.
    Json publishedVersions;
    const engine::Routine versionDownload = run(publishedVersionFile.fetch(publishedVersions));
    co_await engine::seconds(1);
    co_await versionDownload;

    const std::int64_t dllServerVersion = publishedVersions["dll"].toInt64(-1);
    FixManager& fixManager = FixManager::getInstance();
    std::optional<std::int64_t> currentVersion = fixManager.storedPatchVersion();
    if (!currentVersion) {
        Json packagedVersions;
        co_await packagedVersionFile.fetch(packagedVersions);
        // If this file can't be read, the patch isn't downloaded, because the packaged code could be newer.
        currentVersion = packagedVersions["dll"].toInt64(dllServerVersion);
    }
    engine::log::info("code version {}, published {}", *currentVersion, dllServerVersion);
    if (*currentVersion < dllServerVersion) {
        co_await fixManager.downloadNewestPatch(dllServerVersion, publishedVersions["dllSign"].toText());
        LoadingScreenData::show(100, 100, LanUtil::getValue(codeUpdatedTextId),
                                LoadingScreenData::LOADING_CODE);
    }
    co_await engine::seconds(0.5f);
    gotoAutoUpdate();
}

void CodeUpdate::gotoAutoUpdate() {
    engine::runGuarded("code patch", [] { FixManager::getInstance().checkFixPatch(); });
    TestTolkMenthod();
    object().getOrAdd<GameEnter>();
}

void CodeUpdate::TestTolkMenthod() {
    engine::log::info("TestTolkMenthod: the client's own code");
}

void CodeUpdate::onUpdate() {
    // In a pause there are no fixed steps, but some timers still run.
    if (engine::Clock::getInstance().timeScale() == 0) FrameTimerManager::getInstance().frameHandle(false);
    LoadManager::getInstance().OnFrame();
    RecordeBundles::getInstance().OnFrame();
}

void CodeUpdate::onFixedStep() {
    FrameTimerManager::getInstance().frameHandle(true);
}

}  // namespace client
