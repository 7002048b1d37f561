#pragma once

#include <nlohmann/json_fwd.hpp>

#include <ctime>
#include <map>
#include <string>

namespace standin {

/// The game servers that the centre server knows. They stand in a file that a person edits, also while the
/// client runs; sample/servers.json tells how. Without one there is only "Test 1".
class ServerList {
public:
    /// All of them lead to this gateway: "127.0.0.1:6010".
    explicit ServerList(std::string gateway) : gateway(std::move(gateway)) {}

    /// `players` is the file in which the game server keeps its players; it tells who has a role where.
    /// Throws for a file that can't be read.
    void readFrom(const std::string& file, const std::string& players);

    /// What a client gets that asks with this form, as JSON text: at "/single/servers" all servers, at the
    /// other doors the one that it is offered.
    std::string answer(const std::string& path, const std::string& form);
    std::string notice() const;

private:
    nlohmann::json read() const;
    nlohmann::json describe(const nlohmann::json& written, std::size_t number,
                            const std::string& account) const;
    nlohmann::json rolesOf(const std::string& account, const std::string& flag) const;

    const std::string gateway;
    const std::time_t start = std::time(nullptr);
    std::string file;
    std::string players;
    std::map<std::string, std::string> offered;  ///< the flag of the latest one, by account
};

}  // namespace standin
