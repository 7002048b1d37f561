#include "client/login/servers/ServerSelectRequests.h"

#include "client/config/LangDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/ServerConfig.h"
#include "client/core/TimeTransform.h"
#include "client/core/crypto/AESClass.h"
#include "client/data/PlayerData.h"
#include "client/login/screens/BulletinManager.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/UploadManager.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/JsonObject.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKInterface.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "client/update/Version.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Random.h"

namespace client {
namespace {

using engine::Json;

constexpr std::int32_t successCode = 1;
constexpr std::int32_t maxTries = 3;
constexpr float secondsBetweenTries = 0.5f;

Json::Members commonRequestFields() {
    return {{"uid", ServerConfig::userID},
            {"sdkUserId", ServerConfig::sdkUserId},
            {"userId", ServerConfig::sId},
            {"v", Version::SHOW_VERSION},
            {"package", ServerConfig::market}};
}

/// The SDK's data about the login. It is secret: send it only by uploadPhpPost(), which encrypts it.
std::string sdkLoginData() {
    return PlayerData::getInstance().login_token.value_or("");
}

/// The name of the player's account at the centre server. With an SDK, it begins with the name of the
/// distribution channel.
std::string accountName() {
    const bool hasSdk = SDKPlatform::CUR_PLATFORM != nosdk;
    return hasSdk ? ServerConfig::channel + "_" + ServerConfig::userID : ServerConfig::userID;
}

/// The answer as JSON. Null if it isn't an object, or if its "code" isn't a number.
Json readAnswer(const std::string& text) {
    Json answer = readJsonObject(text);
    const bool isCodeNumeric = engine::tryReadNumber<std::int32_t>(answer["code"].toText("0")).has_value();
    return isCodeNumeric ? answer : Json();
}

std::string describeError(const Json& answer) {
    return "错误号：" + engine::toText(answer["code"].toInt32()) + " , msg:" + answer["msg"].toText();
}

void sendLoginToSdk(const Json& answer) {
    const Json& account = answer["ext"];
    if (account.has("access_token"))
        engine::runGuarded("the SDK's part of the login", [&] {
            SDKInterface::Instance()->OnLoginResponse(account["access_token"].toText("null"),
                                                      account["user_id"].toText("null"),
                                                      account["unique_id"].toText("null"));
        });
    if (answer.has("sdk_param"))
        engine::runGuarded("the SDK's part of the login",
                           [&] { SDKInterface::Instance()->initUserInfo(answer["sdk_param"].write()); });
}

/// Stores the signature that proves the player's identity to every game server.
void storeLoginSignature(const OneServerData& server) {
    ServerConfig::flag = server.sign;
    ServerConfig::time = engine::toText(server.tick);
}

void saveLastLogin() {
    if (const auto& server = ServerListData::selectServerData)
        ServerListData::SaveLastLoginInfoToPlayerPrefs(server->flag, ServerConfig::userID);
}

}  // namespace

void ServerSelectRequests::startRequest(ServerRequest& request, Json::Members form) {
    cancelRequest(request);
    request.form = std::move(form);
    request.failedAttemptCount = 0;
    request.isPending = true;
    send(request);
}

void ServerSelectRequests::send(ServerRequest& request) {
    const auto self = std::static_pointer_cast<ServerSelectRequests>(shared_from_this());
    const auto isLatestRequest = [&request, requestNumber = request.requestNumber] {
        return request.requestNumber == requestNumber;
    };
    UploadManager::getInstance().uploadPhpPost(
        request.address(), request.form,
        [self, &request, isLatestRequest](const std::string& text, const engine::Value&) {
            if (!isLatestRequest()) return;
            request.isPending = false;
            (self.get()->*request.onAnswer)(text);
        },
        [self, &request, isLatestRequest](const std::string&, const engine::Value&) {
            if (isLatestRequest()) self->onError(request);
        });
}

void ServerSelectRequests::onError(ServerRequest& request) {
    request.isPending = request.onRetry && ++request.failedAttemptCount < maxTries;
    if (!request.onRetry) return LoadRecommendServerError();
    if (!request.isPending) return OperateAlert::show(request.failureMessage);
    FrameTimerManager::getInstance().addDelay(request.retryTimerName, secondsBetweenTries,
                                              {this, request.onRetry}, {.repeat = 1});
}

void ServerSelectRequests::cancelRequest(ServerRequest& request) {
    ++request.requestNumber;
    request.isPending = false;
    if (request.onRetry) FrameTimerManager::getInstance().removeCallback({this, request.onRetry});
}

void ServerSelectRequests::cancelAllRequests() {
    for (ServerRequest* request : {&loginRequest, &newServerRequest, &serverListRequest})
        cancelRequest(*request);
    cancelServerStateRequest();
}

void ServerSelectRequests::dispose() {
    cancelAllRequests();
    serverListData = nullptr;
}

// Logging in, and getting a recommended server.

void ServerSelectRequests::RequestRecommendServer() {
    cancelAllRequests();
    Json::Members form = commonRequestFields();
    form.set("ChannelSortId", SDKInfo::ChannelSortId);
    form.set("CurrSDKChannelSortId", SDKInfo::CurrSDKChannelSortId);
    form.set("device", ServerConfig::IMEI.value_or(""));
    form.set("mac", SDKInfo::MACAddress);
    form.set("pefix_ext", sdkLoginData());
    const Json lastLogin = ServerListData::TryGetLastLoginInfoInPlayerPrefs();
    if (!lastLogin.isNull() && lastLogin["account"].toText() == accountName()) {
        form.set("server_flag", lastLogin["server_flag"]);
        form.set("account", lastLogin["account"]);
    }
    startRequest(loginRequest, std::move(form));
}

void ServerSelectRequests::paltformLoginBack() {
    serverListData = nullptr;
    RequestRecommendServer();
}

void ServerSelectRequests::loadNewRecomServer() {
    cancelAllRequests();
    Json::Members form = commonRequestFields();
    form.set("account", ServerConfig::userID);
    form.set("pefix_ext", sdkLoginData());
    startRequest(newServerRequest, std::move(form));
}

void ServerSelectRequests::OnRequestLoginBack(const std::string& text) {
    if (!LoadRecommendServerBack(text)) return;
    const auto& server = ServerListData::selectServerData;
    if (!server) return;
    storeLoginSignature(*server);
    scheduleServerStateRequest(*server);
}

bool ServerSelectRequests::LoadRecommendServerBack(const std::string& text) {
    const std::string decryptedText = AESClass::getDecryptPhpContent(text);
    if (!decryptedText.empty()) LuaUtil::setServerListStr(decryptedText);
    const Json answer = readAnswer(decryptedText);
    if (answer.isNull()) {
        LoadRecommendServerError();
        return false;
    }
    if (answer["code"].toInt32() != successCode) {
        OperateAlert::show(describeError(answer));
        return false;
    }
    C_GameReported::Instance().reportedData(ReportType::GET_SERVER_SUCCESS);
    sendLoginToSdk(answer);
    const bool isAnswerValid = SetCurServerData(answer);
    if (isAnswerValid) saveLastLogin();
    BulletinManager::Instance().bulietinRequest();
    return isAnswerValid;
}

bool ServerSelectRequests::SetCurServerData(const Json& answer, const ServerListData::Server& chosenServer) {
    const auto newServerListData = engine::make<ServerListData>();
    try {
        newServerListData->readFromJson(answer);
    } catch (const engine::FormatError& error) {
        engine::log::warn("the centre server's answer can't be read: {}", error.what());
        LoadRecommendServerError();
        return false;
    }
    serverListData = newServerListData;
    const auto chosenServerInAnswer =
        chosenServer ? newServerListData->getServerByFlag(chosenServer->flag) : nullptr;
    onSelectedServer(chosenServerInAnswer ? chosenServerInAnswer : newServerListData->getDefaultServer());
    return true;
}

void ServerSelectRequests::LoadRecommendServerError() {
    const auto onReLoadServerList =
        [self = std::weak_ptr(std::static_pointer_cast<ServerSelectRequests>(shared_from_this())),
         requestNumber = loginRequest.requestNumber](const engine::Value&) {
            const auto requests = self.lock();
            // Another account may have logged in while the message was open.
            if (requests && requests->loginRequest.requestNumber == requestNumber)
                requests->RequestRecommendServer();
        };
    MessageBox{.des = LangDefine::getValue(LangDefine::serverListFailedTextId),
               .onSubClick = onReLoadServerList,
               .windowName = WindowDefine::LoadTipsWindow}
        .open();
}

// The state of the chosen server.

void ServerSelectRequests::scheduleServerStateRequest(const OneServerData& server) {
    const auto now = engine::readNumber<std::int64_t>(TimeTransform::GetUnix());
    if (server.open_time < now) return;
    // The delay is random, so that not all waiting clients send their request in the same second.
    const std::int64_t seconds = server.open_time - now + engine::random::integer(1, 60);
    FrameTimerManager::getInstance().addDelay("DELAY_REQUEST_SERVER_STATE", static_cast<float>(seconds),
                                              {this, &ServerSelectRequests::OnDelayRequestServerState});
}

void ServerSelectRequests::OnDelayRequestServerState(float /*elapsed*/) {
    const Json lastLogin = ServerListData::TryGetLastLoginInfoInPlayerPrefs();
    if (!lastLogin.isNull()) sendServerStateRequest(lastLogin["server_flag"], lastLogin["account"]);
}

void ServerSelectRequests::RequestServerState() {
    if (const auto& server = ServerListData::selectServerData)
        sendServerStateRequest(server->flag, ServerConfig::userID);
}

void ServerSelectRequests::sendServerStateRequest(const Json& serverFlag, const Json& account) {
    if (serverStateRequest.isPending) return;
    Json::Members form = commonRequestFields();
    form.set("server_flag", serverFlag);
    form.set("account", account);
    form.set("pefix_ext", sdkLoginData());
    startRequest(serverStateRequest, std::move(form));
}

void ServerSelectRequests::OnRequestServerStateBack(const std::string& text) {
    SetCurServerData(readAnswer(text), ServerListData::selectServerData);
}

void ServerSelectRequests::cancelServerStateRequest() {
    cancelRequest(serverStateRequest);
    FrameTimerManager::getInstance().removeCallback({this, &ServerSelectRequests::OnDelayRequestServerState});
}

// The list of all servers.

void ServerSelectRequests::RequestServerList() {
    if (!serverListData) {
        // The login hasn't succeeded yet. If it has failed, it is sent again.
        if (!loginRequest.isPending && !newServerRequest.isPending) RequestRecommendServer();
        return;
    }
    hasOpenedServerList = false;
    startRequest(serverListRequest, serverListRequestFields());
}

Json::Members ServerSelectRequests::serverListRequestFields() {
    Json::Members form = commonRequestFields();
    form.set("pefix_ext", sdkLoginData());
    if (const Json lastLogin = ServerListData::TryGetLastLoginInfoInPlayerPrefs(); !lastLogin.isNull()) {
        form.set("server_flag", lastLogin["server_flag"]);
        form.set("account", lastLogin["account"]);
    }
    return form;
}

void ServerSelectRequests::OnRequestServerListBack(const std::string& text) {
    const Json answer = readAnswer(text);
    if (answer.isNull()) return onError(serverListRequest);
    if (answer["code"].toInt32() != successCode)
        return OperateAlert::show("获取服务器列表 " + describeError(answer));
    const auto newServerListData = engine::make<ServerListData>();
    try {
        newServerListData->readFromJson(answer);
    } catch (const engine::FormatError& error) {
        engine::log::warn("the list of servers can't be read: {}", error.what());
        onError(serverListRequest);  // sends the request again; meanwhile the list shows the servers that
                                     // could be read
    }
    // If the login has offered no server, ServerConfig still has the previous account's signature, which is
    // replaced here.
    if (const auto server = newServerListData->getDefaultServer();
        server && !serverListData->getDefaultServer())
        storeLoginSignature(*server);
    // This function runs again if onError() has repeated the request. If the player has closed the list of
    // servers meanwhile, it stays closed. The list also doesn't open while the player is entering a server.
    const WindowMananger& windows = WindowMananger::getInstance();
    const bool hasPlayerClosedList =
        std::exchange(hasOpenedServerList, true) && !windows.isWindowShowing(WindowDefine::ServerListWindow);
    if (!hasPlayerClosedList && !windows.isWindowShowing(WindowDefine::ActivityIndicatorWindow))
        openWindow(WindowDefine::ServerListWindow, newServerListData);
}

}  // namespace client
