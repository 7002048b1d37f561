#pragma once

#include "client/core/SceneData.h"
#include "engine/core/Shared.h"

#include <string>

namespace client {

/// The distribution channel for which a package is built. The settings in "sdkConfig.txt" use the same names.
enum SDKPlatformType : std::int32_t {
    nosdk = 0,  ///< no SDK at all, so none of its methods is called
    channel01,
    channel02,
    channel03,
    channel04,
    channel05,
    channel06,
    channel07,
    channel08,
    channel09,
    channel10,
    channel11,
    channel12,
    channel13,
    channel14,
    channel15,
    channel16,
    channel17,
    channel18,
    channel19,
    channel20,
    channel21,
    channel22,
    channel23,
    channel24,
    channel25,
    channel26,
    channel27,
    channel28,
    channel29,
    ios = 1000,
};

/// The distribution channel of this package, and its settings for the login windows. Before Init(), the
/// channel is `nosdk`. Main thread only.
class SDKPlatform : public engine::Permanent {
public:
    /// Applies the settings from "sdkConfig.txt", which SDKInterface has stored. Later calls do nothing.
    /// Throws FormatError if the settings are invalid. The client can't start then.
    static void Init();

    static inline std::int32_t& CUR_PLATFORM = SceneData::CUR_PLATFORM;  ///< an SDKPlatformType
    static inline std::optional<std::string>& ChannelID = SceneData::_channelID;
    static inline bool& IsPackageAll = SceneData::isPackageAll;

    static inline std::optional<std::string> TopTips;
    /// Text about the publisher, shown on the login background.
    static inline std::optional<std::string> QualificationInfo;
    static inline bool ShowAgeLogo = true;
    static inline bool ShowPrivacyBtn = true;
    static inline bool ShowLoginUILogo = true;
    /// 0: the player needn't accept an agreement. 1 or more: he can't enter the game before he has accepted
    /// it. With 2, the agreement has other texts than with 1.
    static inline std::int32_t ShowAgreement = 1;
    static inline std::string privacyAgreementName = "privacy_agreement_nosdk.txt";
    static inline std::string userAgreementName = "user_agreement_nosdk.txt";

    /// Identifies this package in the names of its files, both on the content server and on the device.
    static std::string GetPackageName();
};

}  // namespace client
