#pragma once

#include "client/sdk/SDKPlatform.h"
#include "engine/core/Shared.h"

#include <string>

namespace client {

/// The bridge to the platform SDK. So far it only keeps the channel settings.
class SDKInterface : public engine::Permanent {
public:
    /// The text of "sdkConfig.txt"; empty without one.
    static inline std::string SdkConfig;

    static void Create() {}
    /// The answer would set GlobalVar::screenOffset.
    static void GetDeviceNotchHigh() {}

    /// A platform SDK shows its own login, and says so when the player has left the account.
    static bool IsNeedSDKBackShowLogin() { return SDKPlatform::CUR_PLATFORM != nosdk; }
    static void Login() {}
    static void LoginOut() {}
    static void TurnToAppStore() {}
    /// The player has entered a game server.
    static void ServerLogin() {}
    static inline bool IsCreateRole = false;  ///< the role is new
};

}  // namespace client
