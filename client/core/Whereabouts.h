#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>

namespace client {

/// Where the player is on the way from the login into the game, and what interrupts him. The code that moves
/// him on reports it here, and all other code asks. client/net/README.md has a diagram.
///
/// If enter() or another step returns false, the player can't take it from where he is. That is logged,
/// nothing has changed, and the caller must do nothing either. Main thread only.
class Whereabouts {
public:
    enum class Place {
        login,     ///< the player chooses an account and a server
        entering,  ///< the game server is known; role and world are loading
        game,
        // These interrupt the player in one of the three places above:
        comingBack,      ///< the connection has broken, and the client tries to reconnect
        loggingInAgain,  ///< connected again, but the server hasn't answered the login yet
        asked,           ///< all attempts have failed, and the player is asked whether he wants more
        lost,            ///< the connection is lost, and the player can only go to the login
        leaving,         ///< the game has ended, and the SDK logs the player out
    };

    static Place place() { return kept.value_or(reached); }
    /// True from the entry into the world until logOut(), reachLogin() or enter(), also during an
    /// interruption.
    static bool isInGame() { return reached == Place::game; }

    // The ways into the game.
    static bool chooseServer();
    static bool enter();        ///< the game server is known
    static bool reachServer();  ///< the client is connected to the game server
    static bool chooseRole();
    static bool arrive();  ///< the world begins

    // When the connection breaks.
    static bool breakLine();  ///< the client tries to reconnect
    static bool giveUp();     ///< all its attempts have failed
    static void goOn();       ///< ends the interruption, unless it is `lost` or `leaving`
    static bool lose();

    // Back to the login.
    static bool leave();
    static void logOut();
    static void reachLogin();  ///< a window of the login has opened

    // Scripts see these as members of GlobalVar, and may change them.
    /// 1: comingBack; 2: loggingInAgain; else 0. Setting 1 doesn't make the client reconnect.
    static std::int32_t reconnect();
    static void reconnect(std::int32_t state);
    static std::int32_t inGame() { return isInGame() ? 1 : 0; }
    static void inGame(std::int32_t state);
    /// 1: the connection is lost, or will be when it breaks next, without an attempt to reconnect.
    static std::int32_t offlineTips() { return isReconnectDisabled || place() == Place::lost ? 1 : 0; }
    static void offlineTips(std::int32_t state);
    static inline std::int32_t connectCount = 0;    ///< how often the client has given up since the break
    static inline bool fromReConnect = false;       ///< the connection has broken at least once
    static inline bool isFirstEnterGame = false;    ///< a server is chosen, but the game hasn't begun
    static inline bool bSystemLoginOut = false;     ///< the SDK has been asked to log the player out
    static inline bool bReconnectLoginOut = false;  ///< set by scripts: the next SDK login ends the game

private:
    static bool go(const char* way, std::initializer_list<Place> from, Place to);
    static void set(Place place);

    static inline Place reached = Place::login;
    static inline std::optional<Place> kept;
    static inline bool isReconnectDisabled = false;
    static inline bool isReconnectSetByScript = false;  ///< a script has set reconnect to 1
};

}  // namespace client
