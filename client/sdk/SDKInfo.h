#pragma once

#include "client/core/SceneData.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace client {

/// What the platform SDK told about the device and its network. Empty until its messages arrive; nothing of
/// it is stored.
class SDKInfo : public engine::Permanent {
public:
    static inline const std::string NO_NET = "null";
    static inline const std::string NET_WIFT = "wifi";
    static inline const std::string NET_2G = "2g";
    static inline const std::string NET_3G = "3g";
    static inline const std::string NET_4G = "4g";

    /// Never on a modem, which costs the player money: SDKs tell late that he has left the wireless network,
    /// and not every channel has one.
    static bool isWifi();

    /// Takes over the record that the platform SDK has of this phone, a JSON object; anything else changes
    /// nothing. The crash reports begin with it.
    static void SetPhoneInfo(const std::string& phoneInfo);
    /// Keeps the windows clear of a notch of so many pixels. One that no screen has is ignored.
    static void setNotch(std::int32_t pixels);

    static inline std::string& NetState = SceneData::netState;
    static inline std::string& PhoneModel = SceneData::phoneModel;
    static inline std::string& SystemVersion = SceneData::systemVersion;
    static inline std::string& MACAddress = SceneData::macAddress;
    static inline std::int32_t& AvailMemory = SceneData::availMem;
    static inline std::int32_t& TotalMemory = SceneData::totalMem;  ///< megabytes

    static inline std::string CustomDevice;
    static inline std::string PackageName;
    static inline std::string OaId;
    static inline std::string AndroidId;
    static inline std::string Uuid;
    static inline std::string ExtendId;
    static inline std::string ChannelSortId;
    static inline std::string CurrSDKChannelSortId;
    static inline std::string SessionId;

    static inline std::int32_t isCanShowAccountCenter = 0;
    static inline std::int32_t isShowServericer = 0;
    static inline std::int32_t GameId = -1;
    static inline std::int32_t reduce = 0;  ///< height of the display's notch in pixels
    static inline bool isIPv4 = true;       ///< how the chosen game server is reached
    static inline float time = -999999;     ///< real time of the last report about the phone
};

}  // namespace client
