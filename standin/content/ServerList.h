#pragma once

#include <nlohmann/json_fwd.hpp>

#include <ctime>
#include <map>
#include <string>

namespace standin {

/// The game servers that the centre server offers. They are read from a file, which may be edited while the
/// client runs; sample/servers.json explains it. Without a file, there is only the server "Test 1".
class ServerList {
public:
    /// `gateway` is the address of all these servers: "127.0.0.1:6010".
    explicit ServerList(std::string gateway) : gateway(std::move(gateway)) {}

    /// `playersFile` is the file in which the stand-in game server stores its players. It shows which
    /// accounts have roles on which server. Throws if `serversFile` can't be read.
    void readFrom(const std::string& serversFile, const std::string& playersFile);

    /// The answer to a request with these form fields, as JSON text. For the path "/single/servers" it
    /// contains all servers, for other paths only the one that is offered to the player.
    std::string answer(const std::string& path, const std::string& formText);
    std::string notice() const;

private:
    nlohmann::json readServers() const;
    nlohmann::json completeRecord(const nlohmann::json& serverRecord, std::size_t number,
                                  const std::string& account) const;
    nlohmann::json rolesOf(const std::string& account, const std::string& flag) const;

    const std::string gateway;
    const std::time_t startTime = std::time(nullptr);
    std::string serversFile;
    std::string playersFile;
    /// For each account, the server that was last offered to it, like "s1".
    std::map<std::string, std::string> offeredServerByAccount;
};

}  // namespace standin
