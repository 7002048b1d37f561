#include "client/login/roles/CreateRoleWindow.h"

#include "client/config/FilterText.h"
#include "client/config/LanUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/login/roles/CareerSelectItem.h"
#include "client/login/roles/GateRole.h"
#include "client/login/stage/CreateRoleStage.h"
#include "client/net/ServerProxy.h"
#include "client/proto/messages/Proto10100003.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextInput.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/core/Number.h"

namespace client {
namespace {

constexpr std::int32_t enterNameTextId = 123618;
constexpr std::int32_t nameMissingTextId = 123619;
constexpr std::int32_t nameTooLongTextId = 123620;
constexpr std::int32_t nameForbiddenTextId = 123621;

/// The number of the language text that tells the player what is wrong with this name, or 0 for a valid name.
std::int32_t nameErrorTextId(const std::string& name) {
    if (name.empty()) return nameMissingTextId;
    if (LanUtil::getStrLen(name) > CreateRoleWindow::MAX_NAME_LEN) return nameTooLongTextId;
    const FilterText& forbiddenWords = FilterText::GetInstance();
    const bool isForbidden = forbiddenWords.IsInvalid(name, true, FilterText::ROLE) ||
                             forbiddenWords.IsInvalid(name, true, FilterText::ROLE_NAME);
    return isForbidden || name.find('\\') != std::string::npos ? nameForbiddenTextId : 0;
}

}  // namespace

void CreateRoleWindow::buildShowItem() {
    CareerWindow::buildShowItem();
    MsgUtil::addEventListener(EventsDefine::BACK_RANDOM_NAME, {this, &CreateRoleWindow::onRandomNameBack});
    MsgUtil::addEventListener(EventNames::SELECTE_CREATEROLE_CAREER,
                              {this, &CreateRoleWindow::onSelectCareer});
    MsgUtil::addEventListener(EventNames::CREATE_ROLE_BACK, {this, &CreateRoleWindow::onCreateRoleBack});

    nameBg = UICreate::createUIAtlasImage(content, "login", "createRoleNameBg", 0, 0, 310, 50);
    nameBg->setDepth(4);
    // The input shows this text until the first random name arrives, and whenever it is empty.
    txtInput = UICreate::createInput(content, LanUtil::getValue(enterNameTextId), 0, 0, 250, 30, 24);
    txtInput->setDepth(5);
    txtInput->effectStyle(1);
    txtInput->effectColorStr("4282007667");
    txtInput->characterLimit(MAX_NAME_LEN);
    txtInput->onValidate({this, &CreateRoleWindow::OnRoleNameValidate});
    btnRandom = UICreate::createUIAtlasImage(content, "login", "randomBtn", 0, 0, 0, 0);
    btnRandom->name("btnRandom");
    btnRandom->setDepth(5);
    btnRandom->addClickFuntion({this, &CreateRoleWindow::onRandom});
    careerItem1 = engine::make<CareerSelectItem>(content);
    careerItem1->setCareer(1);
    careerItem2 = engine::make<CareerSelectItem>(content);
    careerItem2->setCareer(2);

    stage = engine::make<CreateRoleStage>(content);
    const std::int32_t initialCareer = GlobalVar::serverDefaultCareer == 2 ? 2 : 1;
    stage->open(initialCareer);
    career(initialCareer);
}

void CreateRoleWindow::placeControls() {
    CareerWindow::placeControls();
    const auto left = static_cast<float>(-MainWinDefine::safeHalfWidth());
    const auto bottom = static_cast<float>(-(MainWinDefine::V_height / 2));
    nameBg->setLocation(0, 0);
    txtInput->setLocation(-125, 0);
    btnRandom->setLocation(145, 23);
    careerItem1->setLocation(left + 59, bottom + 299);
    careerItem2->setLocation(left + 93, bottom + 182);
}

void CreateRoleWindow::career(std::int32_t value) {
    chosenCareer = value;
    careerItem1->setSelected(value == 1);
    careerItem2->setSelected(value == 2);
    gender = value == 2 ? 2 : 1;
    onRandom({});
    showCareer(value);
    stage->career(value);
}

void CreateRoleWindow::onSelectCareer(const engine::Value& value) {
    career(engine::readNumber<std::int32_t>(value.text()));
}

void CreateRoleWindow::onRandom(const SceneObject& /*button*/) {
    MsgUtil::callFunc(EventsDefine::GET_RANDOM_NAME, gender);
}

void CreateRoleWindow::onRandomNameBack(const engine::Value& name) {
    txtInput->text(name.text());
}

char32_t CreateRoleWindow::OnRoleNameValidate(const std::string& /*text*/, int /*position*/,
                                              char32_t character) {
    const auto isBetween = [character](char32_t first, char32_t last) {
        return character >= first && character <= last;
    };
    const bool isAllowed =
        isBetween('A', 'Z') || isBetween('a', 'z') || isBetween('0', '9') || isBetween(0x4E00, 0x9FA5);
    return isAllowed ? character : 0;
}

void CreateRoleWindow::onStart(const SceneObject& /*button*/) {
    const std::string name = LanUtil::replaceStr(txtInput->text(), " ", "");
    if (const std::int32_t errorTextId = nameErrorTextId(name); errorTextId != 0)
        return OperateAlert::show(LanUtil::getValue(errorTextId));
    if (!acceptsStartPress()) return;
    Proto10100003 request;
    request.name = name;
    request.career = chosenCareer;
    ServerProxy::sendRequest(request);
}

void CreateRoleWindow::onBack(const SceneObject& /*button*/) {
    const auto& roles = GlobalVar::serverRoleData;
    if (!roles) return logOut();
    engine::ValueList list;
    for (const ProtoGateRole& role : *roles) list.emplace_back(engine::make<GateRole>(role));
    openWindow(WindowDefine::SelectRoleWindow, list);
    hide();
}

void CreateRoleWindow::onCreateRoleBack(const engine::Value& /*argument*/) {
    onBack({});
}

void CreateRoleWindow::dispose() {
    if (stage) stage->close();
    CareerWindow::dispose();
}

}  // namespace client
