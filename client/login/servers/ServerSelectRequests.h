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

/// What the server selection asks the centre server: who has logged in and which server he is offered,
/// whether that has opened meanwhile, and which others there are.
///
/// Only the answer to the latest request of each kind counts. A new login cancels all earlier requests, and
/// so does dispose(). Main thread only.
class ServerSelectRequests : public engine::Shared {
public:
    /// Called with the server that an answer offers, or with null if there is no server at all.
    using Choose = engine::Callback<void(const engine::Value& server)>;
    explicit ServerSelectRequests(Choose onSelectedServer) : onSelectedServer(std::move(onSelectedServer)) {}

    /// The login of the account. Its answer offers a server.
    void RequestRecommendServer();
    /// The same after another account has logged in at the SDK.
    void paltformLoginBack();
    /// Asks for another server, because the offered one takes no new players.
    void loadNewRecomServer();
    /// Asks for all servers and shows them in ServerListWindow.
    void RequestServerList();
    /// The form of that request.
    static engine::Json::Members serverListForm();

    /// Asks for the current state of the chosen server, which let nobody in. It stays chosen.
    void RequestServerState();
    /// Cancels that request: the player has chosen a server, and a late answer mustn't change that.
    void stopServerState();
    void dispose();

    /// The latest answer that could be read. Null until the login is answered.
    const std::shared_ptr<ServerListData>& curSelectServerData() const { return account; }

private:
    using Answered = void (ServerSelectRequests::*)(const std::string& text);
    using Again = void (ServerSelectRequests::*)(float elapsed);

    struct Question {
        const std::string& (*address)();
        Answered answered;
        // Sends the request again after a failure, up to three times in all. Null: no second attempt.
        Again again = nullptr;
        const char* timer = "";
        const char* failure = "";  ///< shown to the player after the last attempt
        engine::Json::Members form = {};
        std::int32_t errorTimes = 0;
        std::uint32_t number = 0;  ///< grows, so that only the latest answer counts
        bool isOpen = false;
    };

    void ask(Question& question, engine::Json::Members form);
    void send(Question& question);
    void onError(Question& question);
    void drop(Question& question);
    void dropAll();

    void OnRequestLoginBack(const std::string& text);
    void RequestRecommendErrorCD(float) { send(login); }
    void OnRequestRecomBack(const std::string& text) { LoadRecommendServerBack(text); }
    /// Whether the answer could be read.
    bool LoadRecommendServerBack(const std::string& text);
    /// The same. Selects `chosen` if the answer contains it, or else the server to offer.
    bool SetCurServerData(const engine::Json& answer, const ServerListData::Server& chosen = nullptr);
    void LoadRecommendServerError();

    void askWhenItOpens(const OneServerData& server);
    void askForState(const engine::Json& serverFlag, const engine::Json& account);
    void OnDelayRequestServerState(float elapsed);
    void OnRequestServerStateBack(const std::string& text);
    void RequestServerStateErrorCD(float) { send(state); }

    void OnRequestServerListBack(const std::string& text);
    void RequestServerListErrorCD(float) { send(list); }

    Choose onSelectedServer;
    std::shared_ptr<ServerListData> account;
    bool isListShown = false;  // since it was last asked for

    Question login{.address = &UrlManager::prefixRequestLoginStr,
                   .answered = &ServerSelectRequests::OnRequestLoginBack,
                   .again = &ServerSelectRequests::RequestRecommendErrorCD,
                   .timer = "REQUEST_RECOMMEND_ERROR_CD",
                   .failure = "请求服务器失败  , 已尝试请求3次后仍失败"};
    Question recom{.address = &UrlManager::prefixRequestRecomStr,
                   .answered = &ServerSelectRequests::OnRequestRecomBack};
    Question state{.address = &UrlManager::prefixRequestServerStateStr,
                   .answered = &ServerSelectRequests::OnRequestServerStateBack,
                   .again = &ServerSelectRequests::RequestServerStateErrorCD,
                   .timer = "REQUEST_SERVERSTATE_ERROR_CD",
                   .failure = "请求服务器状态失败  , 已尝试请求3次后仍失败"};
    Question list{.address = &UrlManager::prefixRequestServerListStr,
                  .answered = &ServerSelectRequests::OnRequestServerListBack,
                  .again = &ServerSelectRequests::RequestServerListErrorCD,
                  .timer = "REQUEST_SERVERLIST_ERROR_CD",
                  .failure = "请求服务器列表失败  , 已尝试请求3次后仍失败"};
};

}  // namespace client
