#pragma once

#include "client/core/SceneData.h"
#include "engine/core/Shared.h"

#include <string>

namespace client {

/// The distribution channel that a build is made for. The channel settings name it by these names.
enum SDKPlatformType : std::int32_t {
    nosdk = 0,  ///< no SDK at all: nothing of the Java side is called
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

/// The channel of this process, and what it decides for the login screens. Until the channel settings are
/// applied there is none. Main thread only.
class SDKPlatform : public engine::Permanent {
public:
    /// Applies the channel settings that SDKInterface keeps, the first time that it is called. Settings that
    /// make no sense are a fault of the package: a FormatError, and the start ends there.
    static void Init();

    static inline std::int32_t& CUR_PLATFORM = SceneData::CUR_PLATFORM;  ///< an SDKPlatformType
    static inline std::optional<std::string>& ChannelID = SceneData::_channelID;
    static inline bool& IsPackageAll = SceneData::isPackageAll;

    static inline std::optional<std::string> TopTips;
    static inline std::optional<std::string> QualificationInfo;  ///< on the login background
    static inline bool ShowAgeLogo = true;
    static inline bool ShowPrivacyBtn = true;
    static inline bool ShowLoginUILogo = true;
    /// 0: the player isn't asked; 1 or more: nobody enters without agreeing. 2 has a text of its own.
    static inline std::int32_t ShowAgreement = 1;
    static inline std::string privacyAgreementName = "privacy_agreement_nosdk.txt";
    static inline std::string userAgreementName = "user_agreement_nosdk.txt";

    /// Names the application package's files on the content server and in the local folder.
    static std::string GetPackageName();
};

}  // namespace client
