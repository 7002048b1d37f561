#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>

namespace client {

/// Stores how far the player has come between the login and the game, and whether his connection is
/// interrupted. client/net/README.md has a diagram.
///
/// If markEnteringGame() or another step returns false, this step isn't possible from the player's current
/// phase. That is logged, nothing has changed, and the caller must not go on. Main thread only.
class SessionState {
public:
    enum class Phase {
        login,         ///< the player chooses an account and a server
        enteringGame,  ///< the address of the game server is known; role and world are loading
        inGame,
        // These interrupt the player in one of the three phases above:
        reconnecting,    ///< the connection has broken, and the client tries to reconnect
        loggingInAgain,  ///< connected again, but the server hasn't answered the login yet
        askingToRetry,   ///< all attempts have failed, and the player is asked whether to try again
        connectionLost,  ///< the connection is lost, and the player can only go to the login
        loggingOut,      ///< the game has ended, and the SDK logs the player out
    };

    static Phase phase() { return interruption.value_or(reachedPhase); }
    /// True from the entry into the world until markLoggedOut(), markLoginWindowOpened() or
    /// markEnteringGame(), also while the connection is interrupted.
    static bool isInGame() { return reachedPhase == Phase::inGame; }

    // Steps from the login into the game.
    static bool markServerChosen();
    static bool markEnteringGame();  ///< called when the address of the game server is known
    static bool markConnected();
    static bool markRoleChosen();
    static bool markWorldLoaded();

    // Steps after the connection has broken.
    static bool markReconnecting();
    static bool markReconnectFailed();  ///< called when all attempts to reconnect have failed
    /// If phase() is reconnecting, loggingInAgain or askingToRetry, it becomes login, enteringGame or inGame
    /// again.
    static void endConnectionInterruption();
    static bool markConnectionLost();

    // Steps that bring the player back to the login.
    static bool markLoggingOut();
    static void markLoggedOut();
    static void markLoginWindowOpened();

    // Scripts see these as members of GlobalVar, and may change them.
    /// 1 if phase() is reconnecting, 2 if it is loggingInAgain, otherwise 0. If a script sets 1, this value
    /// is only stored for scripts that read it: the client doesn't reconnect.
    static std::int32_t reconnect();
    static void reconnect(std::int32_t state);
    static std::int32_t isInGameAsNumber() { return isInGame() ? 1 : 0; }
    static void isInGameAsNumber(std::int32_t state);
    /// 1 if the connection is lost, or if the client must not reconnect when the connection breaks.
    static std::int32_t offlineTips() {
        return isReconnectDisabled || phase() == Phase::connectionLost ? 1 : 0;
    }
    static void offlineTips(std::int32_t state);
    static inline std::int32_t connectCount = 0;    ///< how often reconnecting has failed; 0 once connected
    static inline bool fromReConnect = false;       ///< the client has tried to reconnect at least once
    static inline bool isFirstEnterGame = false;    ///< a server is chosen, but the game hasn't begun
    static inline bool bSystemLoginOut = false;     ///< the SDK has been asked to log the player out
    static inline bool bReconnectLoginOut = false;  ///< a script has requested a new login at the SDK

private:
    static bool tryTransition(const char* transitionName, std::initializer_list<Phase> allowedPhases,
                              Phase newPhase);
    static void changePhase(Phase newPhase);

    static inline Phase reachedPhase = Phase::login;  ///< login, enteringGame or inGame
    /// why the game is interrupted, from `reconnecting` to `loggingOut`; otherwise empty
    static inline std::optional<Phase> interruption;
    static inline bool isReconnectDisabled = false;
    static inline bool isReconnectSetByScript = false;
};

}  // namespace client
