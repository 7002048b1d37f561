#pragma once

#include "client/core/SceneData.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace client {

/// What the platform SDK has reported about the device and its network. These values aren't saved, so they
/// have their defaults until the SDK's messages arrive.
class SDKInfo : public engine::Permanent {
public:
    static inline const std::string NO_NET = "null";
    static inline const std::string NET_WIFT = "wifi";
    static inline const std::string NET_2G = "2g";
    static inline const std::string NET_3G = "3g";
    static inline const std::string NET_4G = "4g";

    /// Returns false on a mobile network, so that downloads don't cost the player money. NetState may still
    /// be "wifi" there, because the SDK can report a change late or not at all.
    static bool isWifi();

    /// Reads the data that the platform SDK has about this phone, a JSON object. Any other text changes
    /// nothing. This also starts the crash reports.
    static void SetPhoneInfo(const std::string& phoneInfo);
    /// Sets the width of the display's notch, which the windows leave free. An impossible width is ignored.
    static void setNotchWidth(std::int32_t pixels);

    static inline std::string& NetState = SceneData::netState;
    static inline std::string& PhoneModel = SceneData::phoneModel;
    static inline std::string& SystemVersion = SceneData::systemVersion;
    static inline std::string& MACAddress = SceneData::macAddress;
    static inline std::int32_t& AvailMemory = SceneData::availMem;
    static inline std::int32_t& TotalMemory = SceneData::totalMem;  ///< in megabytes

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
    static inline std::int32_t reduce = 0;  ///< width of the display's notch in pixels
    static inline bool isIPv4 = true;       ///< true if the chosen game server is reached over IPv4
    /// Real time in seconds of the latest PHONE_INFO report. Such reports aren't sent yet.
    static inline float time = -999999;
};

}  // namespace client
