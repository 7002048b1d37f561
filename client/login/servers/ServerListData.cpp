#include "client/login/servers/ServerListData.h"

#include "client/config/LanUtil.h"
#include "client/config/LangDefine.h"
#include "client/core/ServerConfig.h"
#include "client/sdk/BuglyUtil.h"
#include "client/sdk/SDKPlatform.h"
#include "engine/app/StoredSettings.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"

#include <algorithm>

namespace client {
namespace {

constexpr const char* lastLoginSettingKey = "LASTTIME_LOGIN_INFO";

constexpr std::int32_t myServersTextId = 123608;
constexpr std::int32_t recommendedServersTextId = 49;  // a built-in text, see LangDefine
// These two texts are lists, with "、" between the entries.
constexpr std::int32_t serverStatesTextId = 123610;
constexpr std::int32_t serverStateIconsTextId = 123623;

/// Returns one word of a language text that lists several, such as "New、Busy、Full".
std::string wordOfLanguageText(std::int32_t textId, std::int32_t wordIndex) {
    const std::string joinedWords = LanUtil::getValue(textId);
    const auto words = engine::text::split(joinedWords, "、");
    return wordIndex >= 0 && std::cmp_less(wordIndex, words.size()) ? std::string(words[wordIndex]) : "";
}

std::vector<ServerRoleData> readRoles(const engine::Json& list) {
    std::vector<ServerRoleData> roles;
    for (const engine::Json& role : list.list())
        roles.push_back({role["role_name"].toText(), role["level"].toInt32(), role["gender"].toInt32()});
    return roles;
}

void storeAccount(const engine::Json& user) {
    if (user["openId"].isNull()) throw engine::FormatError("the answer doesn't say who the player is");
    ServerConfig::userID = user["openId"].toText();
    BuglyUtil::SetUserId(ServerConfig::userID);
    if (const auto package = engine::tryReadNumber<std::int32_t>(user["package"].toText())) {
        ServerConfig::market = *package;
        SDKPlatform::ChannelID = engine::toText(*package);
    }
    ServerConfig::agentCode = user["channel_code"].toInt32(ServerConfig::agentCode);
    ServerConfig::channel = user["channel"].toText(ServerConfig::channel);
}

}  // namespace

OneServerData::OneServerData(const engine::Json& config)
    : name(config["name"].toText()),
      zone(config["zone"].toInt32()),
      sort(config["sort"].toInt32()),
      flag(config["flag"].toText()),
      roleList(readRoles(config["role_list"])),
      server_addr(config["server_addr"].toText()),
      server_port(config["server_port"].toInt32()),
      sign(config["sign"].toText()),
      tick(config["tick"].toInt64()),
      status(config["status"].toInt32()),
      ad_status(config["ad_status"].toInt32(-1)),
      text(config["text"].toText()),
      online(config["online"].toInt32()),
      max_online(config["max_online"].toInt32()),
      defaultV(config["default"].toInt32()),
      is_create(config["is_create"].toInt32()),
      open_time(config["open_time"].toInt64()) {}

std::string OneServerData::getState() const {
    return wordOfLanguageText(serverStatesTextId, ad_status);
}

std::string OneServerData::getStateIcon() const {
    const std::string joinedIconNames = LanUtil::getValue(serverStateIconsTextId);
    const auto iconNames = engine::text::split(joinedIconNames, "、");
    const auto lastIndex = static_cast<std::int64_t>(iconNames.size()) - 1;
    return std::string(iconNames[std::clamp<std::int64_t>(std::int64_t{status} + 1, 0, lastIndex)]);
}

void ServerListData::readFromJson(const engine::Json& answer) {
    const engine::Json& zones = answer["zone"];
    if (!zones.isObject() || !answer["server"].isList())
        throw engine::FormatError("the answer has no list of servers");
    for (const engine::Json& config : answer["server"].list()) {
        const auto server = engine::make<OneServerData>(config);
        const std::string zone = engine::toText(server->zone);
        if (!zones.has(zone))
            throw engine::FormatError("the server {} is in zone {}, which has no name", server->name, zone);
        server->zoneName = zones[zone].toText();
        allServerDic[server->zone].push_back(server);
        if (!server->roleList.empty()) myServerList.push_back(server);
        if (server->status == OneServerData::recommended) recommendServerList.push_back(server);
    }

    const auto addTab = [this](const std::string& name, std::int32_t zone) {
        allZoneList.push_back(engine::make<ServerButtinListData>(name, zone));
    };
    if (!myServerList.empty()) addTab(LanUtil::getValue(myServersTextId), ServerButtinListData::mine);
    if (!recommendServerList.empty())
        addTab(LangDefine::getValue(recommendedServersTextId), ServerButtinListData::recommended);
    for (const auto& [zone, name] : zones.members())
        addTab(name.toText(), engine::readNumber<std::int32_t>(zone));
    std::ranges::stable_sort(allZoneList, {}, &ServerButtinListData::zone);

    storeAccount(answer["user"]);
    isBan = answer["user"]["is_ban"].toInt32() == 1;
}

ServerListData::Server ServerListData::getDefaultServer() const {
    if (!myServerList.empty()) return myServerList.front();
    Server firstServer, newestServer, recommendedServer;
    for (const auto& [zone, servers] : allServerDic)
        for (const Server& server : servers) {
            if (!firstServer) firstServer = server;
            if (server->defaultV == 1) {
                recommendedServer = server;
            } else if (server->online < server->max_online) {
                const std::int64_t newestOpenTime = newestServer ? newestServer->open_time : 0;
                if (server->open_time > newestOpenTime ||
                    (newestServer && server->open_time == newestOpenTime &&
                     server->online < newestServer->online))
                    newestServer = server;
            }
        }
    return recommendedServer ? recommendedServer : newestServer ? newestServer : firstServer;
}

ServerListData::Server ServerListData::getServerByFlag(const std::string& flag) const {
    for (const auto& [zone, servers] : allServerDic) {
        const auto found =
            std::ranges::find(servers, flag, [](const Server& server) { return server->flag; });
        if (found != servers.end()) return *found;
    }
    return nullptr;
}

engine::Json ServerListData::TryGetLastLoginInfoInPlayerPrefs() {
    const std::string text = engine::StoredSettings::getInstance().getString(lastLoginSettingKey);
    if (text.empty()) return {};
    try {
        engine::Json lastLogin = engine::Json::read(text);
        return lastLogin.isObject() ? lastLogin : engine::Json();
    } catch (const engine::FormatError&) {
        return {};
    }
}

void ServerListData::SaveLastLoginInfoToPlayerPrefs(const std::string& serverFlag,
                                                    const std::string& account) {
    const engine::Json info = engine::Json::Members{{"server_flag", serverFlag}, {"account", account}};
    engine::StoredSettings::getInstance().setString(lastLoginSettingKey, info.write());
}

void ServerListData::DelLastLoginInfoInPlayerPrefs() {
    engine::StoredSettings::getInstance().remove(lastLoginSettingKey);
}

}  // namespace client
