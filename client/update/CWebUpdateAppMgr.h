#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <atomic>
#include <cstdint>
#include <memory>

namespace client {

class CWebUpdateDown3;

/// Offers a newer application: downloads its package, hands it to the system's installer and quits. Without a
/// newer one the content update goes on at once. Main thread only.
///
/// The content server uses plain HTTP, so only a package with the publisher's signature is installed. On
/// Android, if no signature was published and the deployment has no "codePatchKey", it is enough that the
/// installer itself checks the signer.
class CWebUpdateAppMgr : public engine::Shared {
public:
    /// Calls `backFn`, the rest of the content update, unless the player has to update the application first.
    void Check(const engine::VoidCallback& backFn);

private:
    enum State { downloading, complete, failed };

    void onGotoAppStore(const engine::Value& o);
    void onConfirm(const engine::Value& go);
    void onCancel(const engine::Value& o);

    static void dropPackage();
    void loadApk();
    void refreshProgress(float deltaTime);
    void CompleteDelegate();
    void ErrorDelegate();

    void anzhuangApk(const engine::Value& o);
    void install(bool isGenuine);
    void tipFailure(std::int32_t text);

    std::shared_ptr<CWebUpdateDown3> httpHelper;
    std::atomic<std::int32_t> httpHelperState = downloading;  // set by the download's thread
};

}  // namespace client
