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
/// The content server speaks plain HTTP, so nothing is installed unless the publisher signed it. Only where
/// no signature was published and the installer itself checks the signer, as Android's does, is that enough.
class CWebUpdateAppMgr : public engine::Shared {
public:
    /// `backFn` is the rest of the content update. It is never called when the player has to update first.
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
