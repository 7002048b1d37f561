#include "client/update/Version.h"

#include "client/config/LangDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/SessionState.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/FileLists.h"
#include "client/resource/UrlManager.h"
#include "client/ui/windows/MessageBox.h"
#include "client/update/CWebUpdateResMgr.h"
#include "engine/app/Application.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"

#include <algorithm>

namespace client {
namespace {

constexpr std::int32_t maxVersionRequestFailures = 3;
constexpr std::int32_t versionUnknownTextId = 52;
constexpr std::int32_t restartToUpdateTextId = 53;

}  // namespace

Version& Version::GetInstance() {
    static Version& instance = *new Version;
    return instance;
}

void Version::CheckResVersionNeedUpdate() {
    // If there is newer content, the player is asked to restart the client. That is useless if the client
    // doesn't update its content when it starts.
    if (UrlManager::serverRes() || CWebUpdateResMgr::getInstance().isUpdateSkipped) return;
    errorTime = 0;
    loadWebVersionFile();
}

bool Version::hasServerAnswered() const {
    return request && request->isDone() && request->error().empty();
}

void Version::loadWebVersionFile() {
    request =
        engine::WebRequest::get(CWebUpdateDefine::serverVersionFile(), {.timeLimit = 6, .maxBytes = 1 << 20});
    FrameTimerManager::getInstance().addDelay("RES_VERSION_CHECK", 0.1f,
                                              {this, &Version::pollVersionRequest});
}

void Version::pollVersionRequest(float /*elapsed*/) {
    if (!request->isDone()) return;
    FrameTimerManager::getInstance().removeCallback({this, &Version::pollVersionRequest});
    try {
        if (!request->error().empty()) throw engine::Error(request->error());
        onWebVersionLoaded(request->text());
    } catch (const engine::Error& error) {
        engine::log::error("Version Check: {}", error.what());
        onWebVersionLoadError2();
    }
}

void Version::onWebVersionLoaded(const std::string& versionStr) {
    const engine::Json file = engine::Json::read(versionStr);
    if (!file.isObject()) throw engine::FormatError("it is no JSON object");
    const std::int64_t publishedVersion = file["res"].toInt64();
    errorTime = 0;
    const FileLists& fileLists = FileLists::getInstance();
    engine::log::info("Version Check webVersion:{} packaged {} local {}", versionStr,
                      fileLists.inlayResVersion, fileLists.localResVersion);
    if (publishedVersion <= std::max(fileLists.inlayResVersion, fileLists.localResVersion)) return;
    if (SessionState::isInGame()) return;  // the player has entered the game meanwhile and isn't disturbed
    MessageBox{.des = LangDefine::getValue(restartToUpdateTextId),
               .onSubClick = {this, &Version::RestartToUpdate}}
        .open();
}

void Version::onWebVersionLoadError2() {
    if (SessionState::isInGame()) return;
    if (++errorTime > maxVersionRequestFailures) return engine::Application::getInstance().quit();
    const auto tryAgain = [this](const engine::Value&) { loadWebVersionFile(); };
    MessageBox{.des = LangDefine::getValue(versionUnknownTextId), .onSubClick = tryAgain}.open();
}

void Version::RestartToUpdate(const engine::Value& /*box*/) {
    if (SessionState::isInGame()) return;  // the player has entered the game while the message box was open
    engine::log::info("the player restarts to update");
    engine::Application::getInstance().quit();
}

}  // namespace client
