#include "client/login/screens/LoginWindow.h"

#include "client/camera/CameraControl.h"
#include "client/config/LanUtil.h"
#include "client/core/CommonUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/core/SessionState.h"
#include "client/sdk/BuglyUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Button.h"
#include "client/ui/controls/TextInput.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/app/Clock.h"
#include "engine/app/Platform.h"
#include "engine/app/StoredSettings.h"
#include "engine/core/Number.h"

#include <chrono>

namespace client {
namespace {

// These settings keep the developer's input, so that the next login can show it again.
constexpr const char* userIdSettingKey = "userId";
constexpr const char* serverAddressSettingKey = "test_single_server";
constexpr const char* serverPortSettingKey = "test_single_port";
constexpr const char* serverNameSettingKey = "test_server_name";
constexpr const char* serverFlagSettingKey = "test_sign";

constexpr std::int32_t accountTextId = 123600;
constexpr std::int32_t passwordTextId = 123601;
constexpr std::int32_t enterAccountTextId = 107484;
constexpr std::int32_t serverAddressTextId = 10022;
constexpr std::int32_t serverPortTextId = 10038;
constexpr std::int32_t serverFlagTextId = 10039;
constexpr std::int32_t secretKeyTextId = 10040;

/// Makes the text white with a dark outline.
template <class Control>
void makeTextReadableOnVideo(Control& control) {
    control.colorStr("4294967295");
    control.effectStyle(2);
    control.effectColorStr("4278190080");
    control.setEffectDistance(1, 1);
    control.setDepth(5);
}

void hideTypedText(const TextInput& input) {
    input.mainContent()->get<engine::InputField>()->inputType = engine::InputField::InputType::password;
}

std::string currentUnixTime() {
    const auto now = engine::Clock::getInstance().now().time_since_epoch();
    return std::to_string(std::chrono::duration_cast<std::chrono::seconds>(now).count());
}

}  // namespace

void LoginWindow::buildShowItem() {
    StartEffectWindow::buildShowItem();
    SessionState::markLoginWindowOpened();
    addSprite(content, "accountBg", "ui_notice_dltt", 0, -146, 350, 57, 3);
    addSprite(content, "passwordBg", "ui_notice_dltt", 0, -206, 350, 57, 3);
    addSprite(content, "dian1", "ui_notice_xiaobiaozhi", -108, -146, 44, 44, 4);
    const auto dian2 = addSprite(content, "dian2", "ui_notice_xiaobiaozhi", -108, -206, 44, 44, 4);
    addLabel(content, "lblLoginTxt", accountTextId, -87, -148);
    addLabel(content, "lblPwdTxt", passwordTextId, -87, -206);

    lblLoginId = addInput(content, "lblLoginId", "", -30, -148);
    lblLoginId->onValidate({this, &LoginWindow::OnNameValidate});
    if (engine::isWindows()) lblLoginId->overflowMethod(engine::Label::Overflow::resizeFreely);
    lblLoginId->text(engine::StoredSettings::getInstance().getString(userIdSettingKey, "enter_name"));
    hideTypedText(*addInput(content, "lblPwd", "", -30, -208));

    addSprite(content, "loginBtn", "ui_notice_dlzh", 0, -256, 259, 52, 3)
        ->addClickFuntion({this, &LoginWindow::onStartClick});
    if (engine::isWindows())
        UICreate::createButton(content, "自定义入口", -430, 230, 172, 42)
            ->addClickFuntion({this, &LoginWindow::onCustomClick});

    setOffsetObject(dian2);
    if (const auto rig = CameraControl::Instance()) rig->checkLoginCameraRoot();
    MsgUtil::callFunc(EventNames::LOGINWIN_LOADED);
}

std::shared_ptr<AtlasImage> LoginWindow::addSprite(const SceneObject& parent, const std::string& name,
                                                   const std::string& sprite, std::int32_t x, std::int32_t y,
                                                   std::int32_t w, std::int32_t h, std::int32_t depth) {
    auto image = UICreate::createUIAtlasImage(parent, "loginAtlas", sprite, x, y, w, h);
    image->name(name);
    image->setDepth(depth);
    return image;
}

std::shared_ptr<TextField> LoginWindow::addLabel(const SceneObject& parent, const std::string& name,
                                                 std::int32_t textId, std::int32_t x, std::int32_t y) {
    auto label = UICreate::createLabel(parent, LanUtil::getValue(textId), x, y, 40, 20, 20);
    label->name(name);
    label->overflowMethod(engine::Label::Overflow::resizeFreely);
    makeTextReadableOnVideo(*label);
    return label;
}

std::shared_ptr<TextInput> LoginWindow::addInput(const SceneObject& parent, const std::string& name,
                                                 const std::string& text, std::int32_t x, std::int32_t y) {
    auto input = UICreate::createInput(parent, text, x, y, 180, 40, 20);
    input->name(name);
    makeTextReadableOnVideo(*input);
    return input;
}

char32_t LoginWindow::OnNameValidate(const std::string& /*text*/, int /*position*/, char32_t character) {
    const bool isAllowed = (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z') ||
                           (character >= '0' && character <= '9') || character == '_';
    return isAllowed ? character : 0;
}

void LoginWindow::onCustomClick(const SceneObject& /*button*/) {
    if (customServerForm) return customServerForm->shown(!customServerForm->shown());
    customServerForm = UICreate::createHolon(content);
    ipInput = CreateTest(customServerForm, "ip", 150, serverAddressTextId, serverAddressSettingKey);
    portInput = CreateTest(customServerForm, "port", 95, serverPortTextId, serverPortSettingKey);
    serverInput =
        CreateTest(customServerForm, "serverName", 40, LanUtil::chooseServerTextId, serverNameSettingKey);
    signInput = CreateTest(customServerForm, "sign", -15, serverFlagTextId, serverFlagSettingKey);
    secretKeyInput = CreateTest(customServerForm, "secretKey", -70, secretKeyTextId, "");
    hideTypedText(*secretKeyInput);
}

std::shared_ptr<TextInput> LoginWindow::CreateTest(const SceneObject& parent, const std::string& name,
                                                   std::int32_t y, std::int32_t textId,
                                                   const std::string& settingKey) {
    addSprite(parent, name + "Bg", "ui_notice_dltt", -360, y, 350, 57, 4);
    addLabel(parent, name + "Txt", textId, -501, y);
    const std::string storedText =
        settingKey.empty() ? "" : engine::StoredSettings::getInstance().getString(settingKey);
    return addInput(parent, name + "Input", storedText, -415, y);
}

void LoginWindow::onStartClick(const SceneObject& /*button*/) {
    std::string userId = lblLoginId->text();
    std::erase_if(userId, [](char letter) { return letter == '\n' || letter == '\r'; });
    if (userId.empty()) return OperateAlert::show(LanUtil::getValue(enterAccountTextId));
    engine::StoredSettings::getInstance().setString(userIdSettingKey, userId);
    ServerConfig::userID = userId;
    BuglyUtil::SetUserId(userId);

    if (customServerForm && customServerForm->shown() && !ipInput->text().empty())
        return connectToCustomServer(userId);
    hide();
    openWindow(WindowDefine::ServerSelectWindow);
}

/// Connects to the gateway whose address was typed in. This window stays open until the server has answered,
/// so that the developer can correct the input and try again.
void LoginWindow::connectToCustomServer(const std::string& userId) {
    const std::int32_t port = engine::tryReadNumber<std::int32_t>(portInput->text()).value_or(0);
    if (port < 1 || port > 65535)
        return OperateAlert::show(LanUtil::getValue(serverPortTextId) + " \"" + portInput->text() + "\"?");

    engine::StoredSettings& settings = engine::StoredSettings::getInstance();
    settings.setString(serverAddressSettingKey, ipInput->text());
    settings.setString(serverPortSettingKey, portInput->text());
    settings.setString(serverFlagSettingKey, signInput->text());
    settings.setString(serverNameSettingKey, serverInput->text());

    ServerConfig::single_server = ipInput->text();
    ServerConfig::single_port = port;
    ServerConfig::time = currentUnixTime();
    ServerConfig::flag = CommonUtil::getMD5(userId + ServerConfig::time + secretKeyInput->text());
    ServerConfig::sign = signInput->text();
    ServerConfig::serverName = serverInput->text();
    SessionState::isFirstEnterGame = true;
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
}

}  // namespace client
