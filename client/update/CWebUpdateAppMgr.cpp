#include "client/update/CWebUpdateAppMgr.h"

#include "client/config/LangDefine.h"
#include "client/core/Deployment.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/SignedFile.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKInterface.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/MessageBox.h"
#include "client/update/CWebUpdateDown3.h"
#include "client/update/CWebUpdateResMgr.h"
#include "client/update/WebReqState.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Background.h"
#include "engine/core/Digest.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/core/Text.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

constexpr std::int32_t newVersionTextId = 7;
constexpr std::int32_t newVersionWithoutWifiTextId = 17;
constexpr std::int32_t loadingTextId = 18;
constexpr std::int32_t installingTextId = 19;
constexpr std::int32_t failureTextId = 20;

bool isAndroid() {
    return engine::platform() == engine::Platform::android;
}

void showProgress(std::int64_t totalSize, std::int64_t receivedSize, const std::string& text) {
    LoadingScreenData::show(totalSize, receivedSize, text, LoadingScreenData::LOADING_HOTFIX);
}

}  // namespace

void CWebUpdateAppMgr::Check(const engine::VoidCallback& continueUpdate) {
    const CWebUpdateResMgr& updateManager = CWebUpdateResMgr::getInstance();
    if (updateManager.inlayAppVersion >= updateManager.webAppVersion) {
        deleteDownloadedPackage();  // the package is installed already, or outdated
        return continueUpdate();
    }

    MessageBox messageBox{.des = LangDefine::getValue(newVersionTextId),
                          .type = MessageBox::question,
                          .onCancelClick = {this, &CWebUpdateAppMgr::onCancel},
                          .hideClose = false};
    const bool isDownloaded = isAndroid() && updateManager.localAppVersion == updateManager.webAppVersion &&
                              engine::files::exists(CWebUpdateDefine::localAppFile());
    if (GlobalVar::IsAppStore()) {
        messageBox.onSubClick = {this, &CWebUpdateAppMgr::onGotoAppStore};
    } else if (isDownloaded) {
        messageBox.onSubClick = {this, &CWebUpdateAppMgr::anzhuangApk};
    } else {
        if (!SDKInfo::isWifi()) messageBox.des = LangDefine::getValue(newVersionWithoutWifiTextId);
        messageBox.onSubClick = {this, &CWebUpdateAppMgr::onConfirm};
    }
    messageBox.open();
}

void CWebUpdateAppMgr::deleteDownloadedPackage() {
    const std::string file = CWebUpdateDefine::localAppFile();
    engine::runGuarded(file, [&] {
        engine::files::remove(file);
        deletePartialDownload(file);
    });
}

void CWebUpdateAppMgr::onGotoAppStore(const engine::Value& /*box*/) {
    SDKInterface::TurnToAppStore();
}
void CWebUpdateAppMgr::onConfirm(const engine::Value& /*box*/) {
    loadApk();
}
void CWebUpdateAppMgr::onCancel(const engine::Value& /*box*/) {
    engine::Application::getInstance().quit();
}

void CWebUpdateAppMgr::loadApk() {
    const std::string source = CWebUpdateDefine::serverAppFile();
    const std::string target = CWebUpdateDefine::localAppFile();
    engine::log::info("UpdateApp. from {} to {}", source, target);
    httpHelperState = downloading;
    httpHelper =
        engine::make<CWebUpdateDown3>(engine::VoidCallback(this, &CWebUpdateAppMgr::CompleteDelegate),
                                      engine::VoidCallback(this, &CWebUpdateAppMgr::ErrorDelegate));
    httpHelper->AsyDownLoad(source, target, std::to_string(CWebUpdateResMgr::getInstance().webAppVersion));
    showProgress(1, 0, LangDefine::getValue(loadingTextId));
    FrameTimerManager::getInstance().add("APK_LOAD", 0.01f, {this, &CWebUpdateAppMgr::refreshProgress});
}

void CWebUpdateAppMgr::CompleteDelegate() {
    engine::log::info("UpdateApp. complete ");
    httpHelperState = complete;
}

void CWebUpdateAppMgr::ErrorDelegate() {
    httpHelperState = failed;
}

void CWebUpdateAppMgr::refreshProgress(float /*deltaTime*/) {
    const std::int32_t state = httpHelperState;
    if (state == downloading) {
        const bool isSizeKnown = httpHelper->isTotalInit();
        const std::int64_t receivedSize = isSizeKnown ? httpHelper->length() : 0;
        const std::int64_t size = isSizeKnown ? httpHelper->total() : 1;
        return showProgress(size, receivedSize,
                            LangDefine::getValue(loadingTextId) + " : " +
                                LuaUtil::toSizeM(receivedSize, false) + "MB/" +
                                LuaUtil::toSizeM(size, false) + "MB");
    }
    FrameTimerManager::getInstance().removeCallback({this, &CWebUpdateAppMgr::refreshProgress});
    const std::int64_t size = std::exchange(httpHelper, nullptr)->total();
    if (state == failed)
        return showFailure(
            storageProblemTextId(CWebUpdateDefine::localAppFile(), size).value_or(failureTextId));
    showProgress(1, 1, LangDefine::getValue(installingTextId));
    // With this version stored, the next start doesn't download the package again.
    LuaUtil::saveFileToLocale(CWebUpdateDefine::localAppVersionFile(),
                              std::to_string(CWebUpdateResMgr::getInstance().webAppVersion), false);
    anzhuangApk({});
}

void CWebUpdateAppMgr::anzhuangApk(const engine::Value& /*box*/) {
    const CWebUpdateResMgr& updateManager = CWebUpdateResMgr::getInstance();
    engine::log::info("start anzhuangApk {} {}", updateManager.inlayAppVersion, updateManager.webAppVersion);
    if (updateManager.webAppSignature.empty() && isAndroid() &&
        Deployment::getInstance().codePatchKey.empty())
        return install(true);
    const auto self = std::static_pointer_cast<CWebUpdateAppMgr>(shared_from_this());
    engine::background::run([self, file = CWebUpdateDefine::localAppFile(),
                             version = updateManager.webAppVersion,
                             signature = updateManager.webAppSignature] {
        bool isPackageTrusted = false;
        engine::runGuarded(file, [&] {
            const std::string digest = engine::digestOfFile(file, engine::Digest::Kind::sha256);
            isPackageTrusted = std::ranges::any_of(
                engine::text::split(signature, " "), [&](std::string_view candidateSignature) {
                    return SignedFile{"app", version, candidateSignature}.hasValidSignature(digest);
                });
        });
        engine::mainThread::post([self, isPackageTrusted] { self->install(isPackageTrusted); });
    });
}

void CWebUpdateAppMgr::install(bool isPackageTrusted) {
    const std::string file = CWebUpdateDefine::localAppFile();
    if (!isPackageTrusted) {
        engine::log::error("{} isn't the publisher's package of this version", file);
        engine::runGuarded(file, [&] { engine::files::remove(file); });
        return showFailure(failureTextId);
    }
    engine::Application::getInstance().quit();
    engine::Application::getInstance().openFileWithSystem(file);
}

void CWebUpdateAppMgr::showFailure(std::int32_t textId) {
    MessageBox{.des = LangDefine::getValue(textId), .onSubClick = {this, &CWebUpdateAppMgr::onCancel}}.open();
}

}  // namespace client
