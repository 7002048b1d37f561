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
/// Each question has one answer that counts. Whoever asks again, logs in as somebody else or closes the
/// window hears nothing of the earlier ones. Main thread only.
class ServerSelectRequests : public engine::Shared {
public:
    /// Is given the server of each answer; none when there is no server at all.
    using Choose = engine::Callback<void(const engine::Value& server)>;
    explicit ServerSelectRequests(Choose onSelectedServer) : onSelectedServer(std::move(onSelectedServer)) {}

    /// The login of the account. Its answer offers a server.
    void RequestRecommendServer();
    /// The same for somebody else, who has just logged in at the SDK.
    void paltformLoginBack();
    /// The offered server takes no new players: is there another one?
    void loadNewRecomServer();
    /// All servers, in a window of their own.
    void RequestServerList();
    /// The form that asks for them.
    static engine::Json::Members serverListForm();

    /// The chosen server, as it is now: it let nobody in. It stays the chosen one.
    void RequestServerState();
    /// The player has chosen by himself: no answer about the earlier server may change that.
    void stopServerState();
    void dispose();

    /// The latest answer that could be read; null while nobody knows who the player is.
    const std::shared_ptr<ServerListData>& curSelectServerData() const { return account; }

private:
    using Answered = void (ServerSelectRequests::*)(const std::string& text);
    using Again = void (ServerSelectRequests::*)(float elapsed);

    struct Question {
        const std::string& (*address)();
        Answered answered;
        // It is asked three times, unless there is no way to ask again.
        Again again = nullptr;
        const char* timer = "";
        const char* failure = "";  ///< what the player reads after the last time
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
    /// The same. `chosen` stays the choice if the answer still has it.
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
