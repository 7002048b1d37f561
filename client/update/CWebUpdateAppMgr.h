#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <atomic>
#include <cstdint>
#include <memory>

namespace client {

class CWebUpdateDown3;

/// Updates the application itself: downloads the package of a newer version, starts the system's installer
/// and quits. Main thread only.
///
/// The content server uses plain HTTP, so a package is only installed if it has the publisher's signature.
/// There is one exception: on Android, if the package has no signature and the deployment has no
/// "codePatchKey", the system's installer alone checks who made the package.
class CWebUpdateAppMgr : public engine::Shared {
public:
    /// Calls `continueUpdate`, which continues the update of the content, unless the player has to update the
    /// application first.
    void Check(const engine::VoidCallback& continueUpdate);

private:
    enum State { downloading, complete, failed };

    void onGotoAppStore(const engine::Value& box);
    void onConfirm(const engine::Value& box);
    void onCancel(const engine::Value& box);

    static void deleteDownloadedPackage();
    void loadApk();
    void refreshProgress(float deltaTime);
    void CompleteDelegate();
    void ErrorDelegate();

    void anzhuangApk(const engine::Value& box);
    void install(bool isPackageTrusted);
    void showFailure(std::int32_t textId);

    std::shared_ptr<CWebUpdateDown3> httpHelper;
    std::atomic<std::int32_t> httpHelperState = downloading;  // set by the download's thread
};

}  // namespace client
