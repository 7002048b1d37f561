#include "client/sdk/SDKPlatform.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindSDKPlatform(const engine::script::Module& module) {
    module.bindClass<SDKPlatform>("SDKPlatform")
        .variable<&SDKPlatform::CUR_PLATFORM>("CUR_PLATFORM")
        .variable<&SDKPlatform::ChannelID>("ChannelID")
        .variable<&SDKPlatform::IsPackageAll>("IsPackageAll")
        .readOnlyVariable<&SDKPlatform::TopTips>("TopTips")
        .readOnlyVariable<&SDKPlatform::QualificationInfo>("QualificationInfo")
        .readOnlyVariable<&SDKPlatform::ShowAgeLogo>("ShowAgeLogo")
        .readOnlyVariable<&SDKPlatform::ShowPrivacyBtn>("ShowPrivacyBtn")
        .readOnlyVariable<&SDKPlatform::ShowLoginUILogo>("ShowLoginUILogo")
        .readOnlyVariable<&SDKPlatform::ShowAgreement>("ShowAgreement")
        .readOnlyVariable<&SDKPlatform::privacyAgreementName>("privacyAgreementName")
        .readOnlyVariable<&SDKPlatform::userAgreementName>("userAgreementName");
}

}  // namespace client
