#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>

namespace client {

/// Where the player is on the way from the login into the game, and what keeps him from going on. Whoever
/// leads him tells it here, and everybody else asks. client/net/README.md draws the ways.
///
/// Each way answers whether it begins where he is. One that doesn't changes nothing and is logged; whoever
/// wanted to take it leaves him alone. Main thread only.
class Whereabouts {
public:
    enum class Place {
        login,     ///< chooses an account and a server
        entering,  ///< the game server is known; his role and the world come
        game,
        // These keep him in one of the three:
        comingBack,      ///< the line has broken, and the client tries to connect
        loggingInAgain,  ///< it is there again
        asked,           ///< the attempts are used up: does he want more of them?
        lost,            ///< only the login leads on
        leaving,         ///< the game has gone, and the SDK logs him out
    };

    static Place place() { return kept.value_or(reached); }
    /// He has entered the world and hasn't seen the login since, whatever keeps him.
    static bool isInGame() { return reached == Place::game; }

    // The ways into the game.
    static bool chooseServer();
    static bool enter();        ///< the game server is known
    static bool reachServer();  ///< there is a line to it
    static bool chooseRole();
    static bool arrive();  ///< the world begins

    // When the line breaks.
    static bool breakLine();  ///< the client tries to come back
    static bool giveUp();     ///< its attempts are used up
    static void goOn();       ///< he is back, or wants to go another way
    static bool lose();

    // Back to the login.
    static bool leave();
    static void logOut();
    static void seeLogin();  ///< one of its windows

    // What the scripts see of it as members of GlobalVar, and may change.
    /// 1: coming back, which only the client brings about; 2: logging in again.
    static std::int32_t reconnect();
    static void reconnect(std::int32_t state);
    static std::int32_t inGame() { return isInGame() ? 1 : 0; }
    static void inGame(std::int32_t state);
    /// 1: the next broken line is lost, as it is for who has lost it already.
    static std::int32_t offlineTips() { return staysOffline || place() == Place::lost ? 1 : 0; }
    static void offlineTips(std::int32_t state);
    static inline std::int32_t connectCount = 0;  ///< how often the client has given up since the line broke
    static inline bool fromReConnect = false;     ///< it has broken at least once
    static inline bool isFirstEnterGame = false;  ///< he has chosen a server, and his role is still to come
    static inline bool bSystemLoginOut = false;   ///< the SDK has been asked to log him out
    static inline bool bReconnectLoginOut = false;  ///< the scripts want him to log in anew at the SDK

private:
    static bool go(const char* way, std::initializer_list<Place> from, Place to);
    static void set(Place place);

    static inline Place reached = Place::login;
    static inline std::optional<Place> kept;
    static inline bool staysOffline = false;
    static inline bool saysComingBack = false;  ///< a script
};

}  // namespace client
