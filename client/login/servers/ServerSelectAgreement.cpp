#include "client/login/servers/ServerSelectAgreement.h"

#include "client/config/LanUtil.h"
#include "client/lua/LuaManager.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/sdk/SDKPlatform.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/app/StoredSettings.h"
#include "engine/script/Object.h"

namespace client {
namespace {

constexpr const char* agreementSettingKey = "UserPrivacyAuthority";

// The text beside the checkbox, and the question whether the player accepts the agreements. Both have links.
constexpr std::int32_t agreementTextId = 123634;
constexpr std::int32_t consentQuestionTextId = 123635;
constexpr std::int32_t secondAgreementTextId = 123640;
constexpr std::int32_t secondConsentQuestionTextId = 123641;

bool usesSecondAgreementVersion() {
    return SDKPlatform::ShowAgreement == 2;
}

}  // namespace

void ServerSelectAgreement::buildShowItem() {
    privacyAgreementBg = UICreate::createUIAtlasImage(content, "", "", 0, 0, 0, 0);
    privacyAgreementBg->name("privacyAgreementBg");
    privacyAgreementBg->setDepth(2);
    privacyAgreementBg->addClickFuntion({this, &ServerSelectAgreement::onSelectClick});
    setTicked(engine::StoredSettings::getInstance().getInt(agreementSettingKey) == 1);

    const std::string text =
        LanUtil::getValue(usesSecondAgreementVersion() ? secondAgreementTextId : agreementTextId);
    const auto authorityTxt = UICreate::createLabel(content, text, 18, 0, 300, 16, 18);
    authorityTxt->name("authorityTxt");
    authorityTxt->overflowMethod(engine::Label::Overflow::resizeFreely);
    authorityTxt->effectStyle(2);
    authorityTxt->setEffectDistance(1, 1);
    authorityTxt->clickScale = false;
    authorityTxt->setDepth(3);
    authorityTxt->addUrlClickFuntion({this, &ServerSelectAgreement::onAuhorityUrlClick});
}

void ServerSelectAgreement::dispose() {
    if (!loadingPath.empty())
        LoadManager::getInstance().removeLoad(loadingPath,
                                              {this, &ServerSelectAgreement::agreementtLodComplete});
    privacyAgreementBg = nullptr;  // the pool may give the image to another window
    if (content) WindowMananger::returnToPool(content->transform());
    DisplayObject::dispose();
}

void ServerSelectAgreement::askForConsent() {
    MessageBox{.des = LanUtil::getValue(usesSecondAgreementVersion() ? secondConsentQuestionTextId
                                                                     : consentQuestionTextId),
               .type = MessageBox::question,
               .onSubClick = [self = std::static_pointer_cast<ServerSelectAgreement>(shared_from_this())](
                                 const engine::Value&) { self->setTicked(true); },
               .subName = LanUtil::getValue(LanUtil::confirmTextId),
               .cancelName = LanUtil::getValue(LanUtil::cancelTextId),
               .onTxtUrlClick = {this, &ServerSelectAgreement::onAuhorityUrlClick}}
        .open();
}

void ServerSelectAgreement::onSelectClick(const SceneObject& /*box*/) {
    setTicked(!privacyAuthority);
}

void ServerSelectAgreement::setTicked(bool agrees) {
    privacyAuthority = agrees;
    engine::StoredSettings::getInstance().setInt(agreementSettingKey, agrees ? 1 : 0);
    if (!privacyAgreementBg) return;  // the player has answered after the window was closed
    privacyAgreementBg->setAltas("commonAtlas3", agrees ? "ui_common_xdgo" : "ui_common_xiaogou2");
    privacyAgreementBg->resetSize();
}

void ServerSelectAgreement::onAuhorityUrlClick(const std::string& link) {
    const bool isPrivacyAgreement = link == "PrivacyAgreement";
    if (!isPrivacyAgreement && link != "UserProtocol") return;
    if (!loadingPath.empty() || !LuaManager::getInstance().getTable("DataCenter")) return;
    loadingPath = "/agreement/" +
                  (isPrivacyAgreement ? SDKPlatform::privacyAgreementName : SDKPlatform::userAgreementName);
    // errMaxNum is 0, because LoadManager may otherwise refuse the file without calling back.
    LoadManager::getInstance().LoadTxt(loadingPath, {this, &ServerSelectAgreement::agreementtLodComplete},
                                       {.customParam = isPrivacyAgreement,
                                        .errorFun = {this, &ServerSelectAgreement::onLoadError},
                                        .errMaxNum = 0});
}

void ServerSelectAgreement::onLoadError(LoadRequest& request) {
    // Without this, LoadManager would try again and again, and the agreement could open minutes later.
    LoadManager::getInstance().removeLoad(request.url(),
                                          {this, &ServerSelectAgreement::agreementtLodComplete});
    loadingPath.clear();
    OperateAlert::show(LanUtil::getValue(LanUtil::notConnectedTextId));
}

void ServerSelectAgreement::agreementtLodComplete(LoadRequest& request,
                                                  const engine::Value& isPrivacyAgreement) {
    loadingPath.clear();
    const HeldFile<JsonLoadParam> file(request, "ServerSelectAgreement");
    if (isDispose || !file) return;
    const bool showsPrivacyAgreement = isPrivacyAgreement.asBoolean().value_or(false);
    LuaManager::getInstance()
        .getTable("DataCenter")
        .set(showsPrivacyAgreement ? "privacyAgreementStr" : "userAgreementStr", file->text());
    openWindow(WindowDefine::agreementWindow, showsPrivacyAgreement          ? 2
                                              : usesSecondAgreementVersion() ? 4
                                                                             : 3);
}

}  // namespace client
