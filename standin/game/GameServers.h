#pragma once

#include "standin/game/Wire.h"

#include <memory>
#include <string>
#include <vector>

namespace standin {

/// Faults that real servers, connections and logins have now and then.
struct ServerFaults {
    int gatewayError = 0;    ///< the gateway's error: -1002 or -1003 for "log in again", -125 for "full"
    int loginError = 0;      ///< the game server's error at the login
    int enterGameError = 0;  ///< the error when a role enters the game, like -1010 or -1011
    bool sendsNoRoleData = false;  ///< the role enters the game, but the server doesn't send its data
    int queueLength = 0;    ///< players who must wait before the login; one of them gets in each second
    bool isSilent = false;  ///< the servers receive requests, but answer nothing
    bool closesAtFirstRequest = false;
    /// If this isn't -1, the next answer is cut off after this many bytes, and the connection is closed.
    int answerBytesBeforeCut = -1;
    /// If `answerBytesBeforeCut` cuts off an answer, the connection stays open and silent.
    bool staysOpenAfterCut = false;
    bool sendsSingleBytes = false;
    int uselessPacketsPerAnswer = 0;
};

/// Stand-ins for the gateway and the game server, which run as long as this object exists. They check
/// requests as strictly as real ones: if a client breaks a rule, clientErrors() reports it, and the client is
/// disconnected. A new role whose name is taken gets error -1020. By default, a request that isn't about the
/// login gets a reply with the request's own body. Any thread may call.
class GameServers {
public:
    /// With port 0, a server uses any free port.
    explicit GameServers(ConnectionSettings settings = {}, int gatewayPort = 0, int gamePort = 0);
    ~GameServers();

    int gatewayPort() const;
    int gamePort() const;

    void setFaults(const ServerFaults& faults);
    /// Stores allowed logins and new roles in this file, and reads those that are in it already. So players
    /// keep their roles when the servers restart.
    void storePlayersIn(const std::string& file);
    /// Reads the people in the town from this file, see People.h. Without this call, the town is empty, and
    /// the server doesn't send the position at which the player arrives there.
    void readTownspeopleFrom(const std::string& file);
    /// Reads the fight that players see when they set out from the town, see Fight.h.
    void readFightFrom(const std::string& file);
    /// Reads a file like sample/answers.json. It has replies to further kinds of requests, and messages that
    /// each player gets when he enters the game.
    void readAnswersFrom(const std::string& file);
    /// Adds a role that the account has on every server of the server list. By default, only the account
    /// "alma" has one. A role that a player creates exists only on the server that he has chosen.
    void giveRole(const std::string& account, const std::string& name, int career, int level);
    /// Removes the roles of all accounts, so that players must make new ones.
    void removeRoles();

    /// The mistakes of clients, like "gateway: message 10100101: a wrong checksum".
    std::vector<std::string> clientErrors() const;
    /// All requests except heartbeats and those about the login, the oldest first.
    std::vector<Message> receivedRequests() const;
    int heartbeatCount() const;
    int loginCount() const;

    /// Sends a message to every client that has logged in to the game server.
    void push(std::int32_t number, const std::string& body, int error = 0, int times = 1);
    /// Sends these bytes to every client that has logged in to the game server. They needn't be a valid
    /// message.
    void pushBytes(const std::string& bytes);
    /// Closes all connections to the game server, or resets them as a broken network does. After a reset, the
    /// client's next write fails at once.
    enum class End { closed, reset };
    void closeConnections(End end);

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};

}  // namespace standin
