#pragma once

#include "standin/game/Wire.h"

#include <memory>
#include <string>
#include <vector>

namespace standin {

/// What goes wrong now and then with real servers, connections and logins.
struct Troubles {
    int gatewayError = 0;    ///< error of the gateway: -1002 or -1003 for "log in again", -125 for "full"
    int loginError = 0;      ///< error of the game server at the login
    int enterError = 0;      ///< error when a role enters the game: -1010, -1011
    bool keepsRole = false;  ///< lets the role in, but doesn't send its data
    int queue = 0;           ///< players who wait before the login; one a second gets in
    bool isSilent = false;   ///< takes everything and answers nothing
    bool hangsUp = false;    ///< closes the connection at the first request
    int cutAt = -1;          ///< the next answer ends after so many bytes, and then the connection; only once
    bool holdsLine = false;  ///< after a cut answer the connection stays open and silent
    bool sendsSingleBytes = false;  ///< every byte is sent alone
    int heap = 0;                   ///< each answer is sent together with so many useless packets
};

/// Plays the gateway and the game server, as long as this object lives. They check requests as strictly as
/// real ones would: a client that breaks a rule causes a complaint, and is disconnected. A new role whose
/// name is taken gets error -1020. Requests that aren't about the login are sent back as their own replies:
/// the body of 10105001 comes back as 50105001. Any thread may call.
class GameServers {
public:
    /// Port 0 takes a free one.
    explicit GameServers(WireSettings settings = {}, int gatewayPort = 0, int gamePort = 0);
    ~GameServers();

    int gatewayPort() const;
    int gamePort() const;

    void troubles(const Troubles& troubles);
    /// Keeps allowed logins and new roles in this file, and reads those that it has already. So they are
    /// still there after a restart, as with real servers.
    void keepPlayersIn(const std::string& file);
    /// The people in the town, see People.h. Without this call the town is empty, and the client isn't told
    /// where its player arrives.
    void peopleFrom(const std::string& file);
    /// The fight that awaits a player who sets out from the town, see Fight.h. Without this call his request
    /// is only sent back.
    void fightFrom(const std::string& file);
    /// The file has more replies, see Answers.h. Its messages from 80000000 on are sent to each player who
    /// enters the game, without a request.
    void answersFrom(const std::string& file);
    /// Adds a role that the account has on every server of the server list. At the start only the account
    /// "alma" has one. A role that a player makes belongs to the server that he has chosen.
    void giveRole(const std::string& account, const std::string& name, int career, int level);
    /// Removes the roles of all accounts, so that players must make new ones.
    void forgetRoles();

    /// "gateway: message 10100101: a wrong checksum". A good client causes none.
    std::vector<std::string> complaints() const;
    /// All requests but those of the login and the heartbeats, in their order.
    std::vector<Message> received() const;
    int heartbeats() const;
    int logins() const;

    /// Sends a message to every client in the game.
    void push(std::int32_t number, const std::string& body, int error = 0, int times = 1);
    /// The same for any bytes, which needn't be a message.
    void pushBytes(const std::string& bytes);
    /// Closes all connections to the game server, or resets them as a broken network does. After a reset, the
    /// client's next write fails at once.
    enum class End { closed, reset };
    void hangUp(End end);

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};

}  // namespace standin
