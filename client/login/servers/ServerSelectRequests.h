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
    using Choose = engine::Callback<void(const engine::Value& server)>;
    explicit ServerSelectRequests(Choose onSelectedServer) : onSelectedServer(std::move(onSelectedServer)) {}

    /// Logs the player's account in. The answer offers a server.
    void RequestRecommendServer();
    /// Like RequestRecommendServer(), after the SDK has logged in another account.
    void paltformLoginBack();
    /// Asks for another server, because the offered one takes no new players.
    void loadNewRecomServer();
    /// Asks for all servers and shows them in ServerListWindow.
    void RequestServerList();
    static engine::Json::Members serverListRequestFields();

    /// Requests the current state of the chosen server, because the server was closed or full when the player
    /// tried to enter it. The server stays chosen.
    void RequestServerState();
    /// Cancels the request for the server's state. Otherwise a late answer could replace the server that the
    /// player has chosen meanwhile.
    void cancelServerStateRequest();
    void dispose();

    /// The latest answer that could be read. Null until the login is answered.
    const std::shared_ptr<ServerListData>& curSelectServerData() const { return account; }

private:
    using AnswerHandler = void (ServerSelectRequests::*)(const std::string& text);
    using RetryHandler = void (ServerSelectRequests::*)(float elapsed);

    struct ServerRequest {
        const std::string& (*address)();
        AnswerHandler answered;
        // Called some time after a failure, to send the request again. There are up to three attempts. If
        // this is null, the request is sent only once.
        RetryHandler again = nullptr;
        const char* timer = "";
        const char* failure = "";  ///< shown to the player after the last attempt
        engine::Json::Members form = {};
        std::int32_t failedAttemptCount = 0;
        std::uint32_t number = 0;  ///< grows with each request, so that answers to earlier ones are ignored
        bool isPending = false;
    };

    void ask(ServerRequest& question, engine::Json::Members form);
    void send(ServerRequest& question);
    void onError(ServerRequest& question);
    /// Cancels the request: an answer that still arrives is ignored.
    void drop(ServerRequest& question);
    void cancelAllRequests();

    void OnRequestLoginBack(const std::string& text);
    void RequestRecommendErrorCD(float) { send(login); }
    void onNewServerAnswer(const std::string& text) { LoadRecommendServerBack(text); }
    /// Returns false if the answer can't be read or reports an error.
    bool LoadRecommendServerBack(const std::string& text);
    /// Returns whether the answer could be read. Selects `chosen` if the answer contains it, or else the
    /// server that the answer offers.
    bool SetCurServerData(const engine::Json& answer, const ServerListData::Server& chosen = nullptr);
    void LoadRecommendServerError();

    void scheduleServerStateRequest(const OneServerData& server);
    void sendServerStateRequest(const engine::Json& serverFlag, const engine::Json& account);
    void OnDelayRequestServerState(float elapsed);
    void OnRequestServerStateBack(const std::string& text);
    void RequestServerStateErrorCD(float) { send(state); }

    void OnRequestServerListBack(const std::string& text);
    void RequestServerListErrorCD(float) { send(list); }

    Choose onSelectedServer;
    std::shared_ptr<ServerListData> account;
    bool hasOpenedServerList = false;  // whether the list was shown since the latest RequestServerList()

    ServerRequest login{.address = &UrlManager::prefixRequestLoginStr,
                        .answered = &ServerSelectRequests::OnRequestLoginBack,
                        .again = &ServerSelectRequests::RequestRecommendErrorCD,
                        .timer = "REQUEST_RECOMMEND_ERROR_CD",
                        .failure = "请求服务器失败  , 已尝试请求3次后仍失败"};
    ServerRequest recom{.address = &UrlManager::prefixRequestRecomStr,
                        .answered = &ServerSelectRequests::onNewServerAnswer};
    ServerRequest state{.address = &UrlManager::prefixRequestServerStateStr,
                        .answered = &ServerSelectRequests::OnRequestServerStateBack,
                        .again = &ServerSelectRequests::RequestServerStateErrorCD,
                        .timer = "REQUEST_SERVERSTATE_ERROR_CD",
                        .failure = "请求服务器状态失败  , 已尝试请求3次后仍失败"};
    ServerRequest list{.address = &UrlManager::prefixRequestServerListStr,
                       .answered = &ServerSelectRequests::OnRequestServerListBack,
                       .again = &ServerSelectRequests::RequestServerListErrorCD,
                       .timer = "REQUEST_SERVERLIST_ERROR_CD",
                       .failure = "请求服务器列表失败  , 已尝试请求3次后仍失败"};
};

}  // namespace client
