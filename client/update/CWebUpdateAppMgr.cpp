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

void showProgress(std::int64_t all, std::int64_t done, const std::string& text) {
    LoadingScreenData::show(all, done, text, LoadingScreenData::LOADING_HOTFIX);
}

}  // namespace

void CWebUpdateAppMgr::Check(const engine::VoidCallback& backFn) {
    const CWebUpdateResMgr& aumgr = CWebUpdateResMgr::getInstance();
    if (aumgr.inlayAppVersion >= aumgr.webAppVersion) {
        deleteDownloadedPackage();  // the package is installed already, or outdated
        return backFn();
    }

    MessageBox tip{.des = LangDefine::getValue(newVersionTextId),
                   .type = MessageBox::question,
                   .onCancelClick = {this, &CWebUpdateAppMgr::onCancel},
                   .hideClose = false};
    const bool isDownloaded = isAndroid() && aumgr.localAppVersion == aumgr.webAppVersion &&
                              engine::files::exists(CWebUpdateDefine::localAppFile());
    if (GlobalVar::IsAppStore()) {
        tip.onSubClick = {this, &CWebUpdateAppMgr::onGotoAppStore};
    } else if (isDownloaded) {
        tip.onSubClick = {this, &CWebUpdateAppMgr::anzhuangApk};
    } else {
        if (!SDKInfo::isWifi()) tip.des = LangDefine::getValue(newVersionWithoutWifiTextId);
        tip.onSubClick = {this, &CWebUpdateAppMgr::onConfirm};
    }
    tip.open();
}

void CWebUpdateAppMgr::deleteDownloadedPackage() {
    const std::string file = CWebUpdateDefine::localAppFile();
    engine::guarded(file, [&] {
        engine::files::remove(file);
        deletePartialDownload(file);
    });
}

void CWebUpdateAppMgr::onGotoAppStore(const engine::Value& /*o*/) {
    SDKInterface::TurnToAppStore();
}
void CWebUpdateAppMgr::onConfirm(const engine::Value& /*go*/) {
    loadApk();
}
void CWebUpdateAppMgr::onCancel(const engine::Value& /*o*/) {
    engine::Application::getInstance().quit();
}

void CWebUpdateAppMgr::loadApk() {
    const std::string source = CWebUpdateDefine::serverAppFile();
    const std::string target = CWebUpdateDefine::localAppFile();
    engine::log::plain("UpdateApp. from {} to {}", source, target);
    httpHelperState = downloading;
    httpHelper =
        engine::make<CWebUpdateDown3>(engine::VoidCallback(this, &CWebUpdateAppMgr::CompleteDelegate),
                                      engine::VoidCallback(this, &CWebUpdateAppMgr::ErrorDelegate));
    httpHelper->AsyDownLoad(source, target, std::to_string(CWebUpdateResMgr::getInstance().webAppVersion));
    showProgress(1, 0, LangDefine::getValue(loadingTextId));
    FrameTimerManager::getInstance().add("APK_LOAD", 0.01f, {this, &CWebUpdateAppMgr::refreshProgress});
}

void CWebUpdateAppMgr::CompleteDelegate() {
    engine::log::plain("UpdateApp. complete ");
    httpHelperState = complete;
}

void CWebUpdateAppMgr::ErrorDelegate() {
    httpHelperState = failed;
}

void CWebUpdateAppMgr::refreshProgress(float /*deltaTime*/) {
    const std::int32_t state = httpHelperState;
    if (state == downloading) {
        const bool isSizeKnown = httpHelper->isTotalInit();
        const std::int64_t done = isSizeKnown ? httpHelper->length() : 0;
        const std::int64_t size = isSizeKnown ? httpHelper->total() : 1;
        return showProgress(size, done,
                            LangDefine::getValue(loadingTextId) + " : " + LuaUtil::toSizeM(done, false) +
                                "MB/" + LuaUtil::toSizeM(size, false) + "MB");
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

void CWebUpdateAppMgr::anzhuangApk(const engine::Value& /*o*/) {
    const CWebUpdateResMgr& aumgr = CWebUpdateResMgr::getInstance();
    engine::log::plain("start anzhuangApk {} {}", aumgr.inlayAppVersion, aumgr.webAppVersion);
    if (aumgr.webAppSignature.empty() && isAndroid() && Deployment::getInstance().codePatchKey.empty())
        return install(true);
    const auto self = std::static_pointer_cast<CWebUpdateAppMgr>(shared_from_this());
    engine::background::run([self, file = CWebUpdateDefine::localAppFile(), version = aumgr.webAppVersion,
                             signature = aumgr.webAppSignature] {
        bool isPackageTrusted = false;
        engine::guarded(file, [&] {
            const std::string digest = engine::digestOfFile(file, engine::Digest::Kind::sha256);
            isPackageTrusted =
                std::ranges::any_of(engine::text::split(signature, " "), [&](std::string_view one) {
                    return SignedFile{"app", version, one}.hasValidSignature(digest);
                });
        });
        engine::mainThread::post([self, isPackageTrusted] { self->install(isPackageTrusted); });
    });
}

void CWebUpdateAppMgr::install(bool isPackageTrusted) {
    const std::string file = CWebUpdateDefine::localAppFile();
    if (!isPackageTrusted) {
        engine::log::error("{} isn't the publisher's package of this version", file);
        engine::guarded(file, [&] { engine::files::remove(file); });
        return showFailure(failureTextId);
    }
    engine::Application::getInstance().quit();
    engine::Application::getInstance().openFileWithSystem(file);
}

void CWebUpdateAppMgr::showFailure(std::int32_t text) {
    MessageBox{.des = LangDefine::getValue(text), .onSubClick = {this, &CWebUpdateAppMgr::onCancel}}.open();
}

}  // namespace client
