#pragma once

#include "client/login/servers/ServerListData.h"
#include "client/resource/UrlManager.h"
#include "engine/core/Callback.h"
#include "engine/core/Json.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

namespace client {

/// Sends the requests of the server selection to the centre server. Only the answer to the latest request of
/// each kind counts. A new login cancels all earlier requests, and so does dispose(). Main thread only.
class ServerSelectRequests : public engine::Shared {
public:
    /// Called with the server that an answer offers, or with null if there is no server at all.
    using ServerCallback = engine::Callback<void(const engine::Value& server)>;
    explicit ServerSelectRequests(ServerCallback onSelectedServer)
        : onSelectedServer(std::move(onSelectedServer)) {}

    /// Logs the player's account in. The answer offers a server.
    void RequestRecommendServer();
    /// Like RequestRecommendServer(), after the SDK has logged in another account.
    void paltformLoginBack();
    /// Asks for another server, because the offered one takes no new players.
    void loadNewRecomServer();
    /// Asks for all servers and shows them in ServerListWindow. If the login has failed, repeats it instead.
    void RequestServerList();
    static engine::Json::Members serverListRequestFields();

    /// Requests the current state of the chosen server, because the server was closed or full when the player
    /// tried to enter it. The server stays chosen.
    void RequestServerState();
    /// Cancels the request for the server's state. Otherwise a late answer could replace the server that the
    /// player has chosen meanwhile.
    void cancelServerStateRequest();
    void dispose();

    /// The latest answer that could be read, except those to RequestServerList(). Null until the login is
    /// answered.
    const std::shared_ptr<ServerListData>& curSelectServerData() const { return serverListData; }

private:
    using AnswerHandler = void (ServerSelectRequests::*)(const std::string& text);
    using RetryHandler = void (ServerSelectRequests::*)(float elapsed);

    struct ServerRequest {
        const std::string& (*address)();
        AnswerHandler onAnswer;
        // Called some time after a failure, to send the request again. There are up to three attempts. If
        // this is null, the request is sent only once.
        RetryHandler onRetry = nullptr;
        const char* retryTimerName = "";
        const char* failureMessage = "";  ///< shown to the player after the last attempt
        engine::Json::Members form = {};
        std::int32_t failedAttemptCount = 0;
        std::uint32_t requestNumber =
            0;  ///< grows with each request, so that answers to earlier ones are ignored
        bool isPending = false;
    };

    void startRequest(ServerRequest& request, engine::Json::Members form);
    void send(ServerRequest& request);
    void onError(ServerRequest& request);
    /// Cancels the request: an answer that still arrives is ignored.
    void cancelRequest(ServerRequest& request);
    void cancelAllRequests();

    void OnRequestLoginBack(const std::string& text);
    void RequestRecommendErrorCD(float) { send(loginRequest); }
    void onNewServerAnswer(const std::string& text) { LoadRecommendServerBack(text); }
    /// Returns false if the answer can't be read or reports an error.
    bool LoadRecommendServerBack(const std::string& text);
    /// Returns whether the answer could be read. Selects `chosenServer` if the answer contains it, or else
    /// the server that the answer offers.
    bool SetCurServerData(const engine::Json& answer, const ServerListData::Server& chosenServer = nullptr);
    void LoadRecommendServerError();

    void scheduleServerStateRequest(const OneServerData& server);
    void sendServerStateRequest(const engine::Json& serverFlag, const engine::Json& account);
    void OnDelayRequestServerState(float elapsed);
    void OnRequestServerStateBack(const std::string& text);
    void RequestServerStateErrorCD(float) { send(serverStateRequest); }

    void OnRequestServerListBack(const std::string& text);
    void RequestServerListErrorCD(float) { send(serverListRequest); }

    ServerCallback onSelectedServer;
    std::shared_ptr<ServerListData> serverListData;
    bool hasOpenedServerList = false;  // whether the list was shown since the latest RequestServerList()

    ServerRequest loginRequest{.address = &UrlManager::prefixRequestLoginStr,
                               .onAnswer = &ServerSelectRequests::OnRequestLoginBack,
                               .onRetry = &ServerSelectRequests::RequestRecommendErrorCD,
                               .retryTimerName = "REQUEST_RECOMMEND_ERROR_CD",
                               .failureMessage = "请求服务器失败  , 已尝试请求3次后仍失败"};
    ServerRequest newServerRequest{.address = &UrlManager::prefixRequestRecomStr,
                                   .onAnswer = &ServerSelectRequests::onNewServerAnswer};
    ServerRequest serverStateRequest{.address = &UrlManager::prefixRequestServerStateStr,
                                     .onAnswer = &ServerSelectRequests::OnRequestServerStateBack,
                                     .onRetry = &ServerSelectRequests::RequestServerStateErrorCD,
                                     .retryTimerName = "REQUEST_SERVERSTATE_ERROR_CD",
                                     .failureMessage = "请求服务器状态失败  , 已尝试请求3次后仍失败"};
    ServerRequest serverListRequest{.address = &UrlManager::prefixRequestServerListStr,
                                    .onAnswer = &ServerSelectRequests::OnRequestServerListBack,
                                    .onRetry = &ServerSelectRequests::RequestServerListErrorCD,
                                    .retryTimerName = "REQUEST_SERVERLIST_ERROR_CD",
                                    .failureMessage = "请求服务器列表失败  , 已尝试请求3次后仍失败"};
};

}  // namespace client
