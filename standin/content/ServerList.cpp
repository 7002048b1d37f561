#include "standin/content/ServerList.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace standin {
namespace {

using nlohmann::json;

std::string textField(const json& form, const char* name) {
    const auto field = form.find(name);
    return field != form.end() && field->is_string() ? field->get<std::string>() : "";
}

/// The account of the player who sent these form fields. If he logged in with an SDK, the account's name
/// begins with the channel, since two channels may use the same ID for different players.
std::string accountOf(const json& form, const json& user) {
    const std::string sdkUserId = textField(form, "userId");
    if (!sdkUserId.empty()) return user.value("channel", "channel05") + "_" + sdkUserId;
    const std::string typedAccount = textField(form, "uid");
    return typedAccount.empty() ? "dev1" : typedAccount;
}

bool acceptsPlayers(const json& server) {
    return server["status"] > 0 && server["is_create"] != 0 &&
           (server["max_online"] == 0 || server["online"] < server["max_online"]);
}

/// Chooses the server whose "flag" is this text, like "s1". If there is none, it chooses a server where the
/// player has a role, or else the server for new players.
json::const_iterator chooseServer(const json& servers, const std::string& flag) {
    const auto findServer = [&](const auto& matches) {
        return std::find_if(servers.begin(), servers.end(), matches);
    };
    for (const auto& found : {findServer([&](const json& server) { return server["flag"] == flag; }),
                              findServer([](const json& server) { return !server["role_list"].empty(); }),
                              findServer([](const json& server) { return server["default"] == 1; })})
        if (found != servers.end()) return found;
    return servers.begin();
}

/// Chooses the next server in the list that accepts players. `previousFlag` is the server that was offered to
/// the player before, like "s1".
json::const_iterator chooseNextServer(const json& servers, const std::string& previousFlag) {
    const auto previousServer = chooseServer(servers, previousFlag);
    if (previousServer == servers.end()) return previousServer;
    const auto next = std::find_if(previousServer + 1, servers.end(), acceptsPlayers);
    return next != servers.end() ? next : std::find_if(servers.begin(), previousServer, acceptsPlayers);
}

}  // namespace

void ServerList::readFrom(const std::string& serversFile, const std::string& playersFile) {
    this->serversFile = serversFile;
    this->playersFile = playersFile;
    readServers();
}

json ServerList::readServers() const {
    if (serversFile.empty())
        return {{"zone", {{"1", "Zone 1"}}},
                {"server", {{{"name", "Test 1"}, {"flag", "test1"}, {"max_online", 0}, {"default", 1}}}}};
    std::ifstream stream(serversFile);
    if (!stream) throw std::runtime_error(serversFile + " can't be read");
    return json::parse(stream, nullptr, true, /*ignore_comments=*/true);
}

std::string ServerList::answer(const std::string& path, const std::string& formText) {
    const json form = json::parse(formText);
    json answer{{"code", 1}, {"msg", ""}, {"user", json::object()}};
    answer.update(readServers());
    answer.erase("notice");
    const std::string account = accountOf(form, answer["user"]);
    answer["user"]["openId"] = account;

    json servers = json::array();
    for (const json& serverRecord : answer.at("server"))
        servers.push_back(completeRecord(serverRecord, servers.size() + 1, account));
    if (path != "/single/servers") {
        std::string& offeredFlag = offeredServerByAccount[account];
        const auto chosenServer = path == "/single/recom"
                                      ? chooseNextServer(servers, offeredFlag)
                                      : chooseServer(servers, textField(form, "server_flag"));
        if (chosenServer != servers.end()) {
            offeredFlag = chosenServer->at("flag");
            servers = json::array({*chosenServer});
        }
    }
    answer["server"] = std::move(servers);
    return answer.dump();
}

/// Completes the record of a server with default values.
json ServerList::completeRecord(const json& serverRecord, std::size_t number,
                                const std::string& account) const {
    const std::size_t colon = gateway.rfind(':');
    json server{{"flag", "s" + std::to_string(number)},
                {"zone", 1},
                {"sort", number},
                {"sign", "any-signature"},
                {"tick", 1700000000},
                {"server_addr", gateway.substr(0, colon)},
                {"server_port", std::stoi(gateway.substr(colon + 1))},
                {"status", 1},
                {"ad_status", 0},
                {"online", 1},
                {"max_online", 5000},
                {"default", 0},
                {"is_create", 1},
                {"role_list", json::array()}};
    server.update(serverRecord);
    server.erase("opens");
    server["open_time"] = startTime + static_cast<std::time_t>(serverRecord.value("opens", -24.0) * 3600);
    if (server["open_time"] > std::time(nullptr)) server["status"] = 0;
    for (const json& role : rolesOf(account, server["flag"])) server["role_list"].push_back(role);
    return server;
}

/// Returns the account's roles on one server. The file `playersFile` has lines like "login
/// ACCOUNT|TICK|SESSION|FLAG" and "role NAME CAREER ACCOUNT", the oldest first. Each "role" line belongs to
/// the server (FLAG) of the account's previous "login" line.
json ServerList::rolesOf(const std::string& account, const std::string& flag) const {
    json roles = json::array();
    bool isLastLoginOnServer = false;
    std::ifstream stream(playersFile);
    for (std::string line; std::getline(stream, line);) {
        if (line.starts_with("login " + account + "|")) isLastLoginOnServer = line.ends_with("|" + flag);
        if (!isLastLoginOnServer || !line.starts_with("role ") || !line.ends_with(" " + account)) continue;
        std::istringstream words(line.substr(5));
        std::string name;
        int career = 1;
        words >> name >> career;
        roles.push_back({{"role_name", name}, {"level", 1}, {"gender", career}});
    }
    return roles;
}

std::string ServerList::notice() const {
    return readServers().value("notice", json("")).dump();
}

}  // namespace standin
