#pragma once

#include "standin/game/Wire.h"

#include <memory>
#include <string>
#include <vector>

namespace standin {

/// What real servers, the lines to them and the players' luck do now and then.
struct Troubles {
    int gatewayError =
        0;               ///< in place of a game server: -1002 and -1003 mean log in again, -125 a full server
    int loginError = 0;  ///< the same from the game server
    int enterError = 0;  ///< when the role wants to enter: -1010, -1011
    bool keepsRole = false;  ///< lets the role in, and tells nothing of it
    int queue = 0;           ///< players in front of the login; one a second gets in
    bool isSilent = false;   ///< takes everything and answers nothing
    bool hangsUp = false;    ///< closes the line at the first request
    int cutAt = -1;          ///< the next answer ends after so many bytes, and with it the line; once
    bool holdsLine = false;  ///< a cut answer ends in silence, and the line stays
    bool inCrumbs = false;   ///< every byte travels alone
    int heap = 0;            ///< so many packets that nobody needs follow each answer in one piece
};

/// The gateway and the game server on this machine, for as long as it lives. They check what they get as
/// strictly as real ones would; whoever breaks a rule is complained about and hung up on. Each role has a
/// name of its own: who wants a taken one gets error -1020. What isn't about the login is answered with its
/// own body, under the number that replies have: 10105001 by 50105001. Any thread may call.
class GameServers {
public:
    /// Port 0 takes a free one.
    explicit GameServers(WireSettings settings = {}, int gatewayPort = 0, int gamePort = 0);
    ~GameServers();

    int gatewayPort() const;
    int gamePort() const;

    void troubles(const Troubles& troubles);
    /// The logins that the gateway allows and the roles that players make stand in this file from now on, so
    /// that they come back after a restart, as with real servers.
    void keepPlayersIn(const std::string& file);
    /// Who is in the town, see People.h. Without that nobody is, and the place where players arrive isn't
    /// told.
    void peopleFrom(const std::string& file);
    /// What happens to who sets out from the town, see Fight.h. Without that his request is only sent back.
    void fightFrom(const std::string& file);
    /// What it says beside all that: its own answers, and from 80000000 on what whoever comes in hears
    /// unasked.
    void answersFrom(const std::string& file);
    /// At the start only the account "alma" has one.
    void giveRole(const std::string& account, const std::string& name, int career, int level);
    /// Nobody has one from now on and must make it.
    void forgetRoles();

    /// "gateway: message 10100101: a wrong checksum". A good client causes none.
    std::vector<std::string> complaints() const;
    /// What came beside login and heartbeats, in that order.
    std::vector<Message> received() const;
    int heartbeats() const;
    int logins() const;

    /// To everybody in the game.
    void push(std::int32_t number, const std::string& body, int error = 0, int times = 1);
    /// Any bytes at all.
    void pushBytes(const std::string& bytes);
    /// Ends all lines to the game server, politely or as a broken network does. Its next write fails at once
    /// then.
    enum class End { closed, reset };
    void hangUp(End end);

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};

}  // namespace standin
