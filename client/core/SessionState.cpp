#include "client/core/SessionState.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <array>
#include <cstddef>

namespace client {
namespace {

using enum SessionState::Phase;

const char* phaseName(SessionState::Phase phase) {
    constexpr std::array names{"login",           "entering the game", "in the game",
                               "reconnecting",    "logging in again",  "asking to retry",
                               "connection lost", "logging out"};
    return names.at(static_cast<std::size_t>(phase));
}

}  // namespace

bool SessionState::tryTransition(const char* transitionName, std::initializer_list<Phase> allowedPhases,
                                 Phase newPhase) {
    if (std::ranges::find(allowedPhases, phase()) == allowedPhases.end()) {
        engine::log::warn("{}: not from {}", transitionName, phaseName(phase()));
        return false;
    }
    changePhase(newPhase);
    return true;
}

void SessionState::changePhase(Phase newPhase) {
    const Phase previousPhase = phase();
    isReconnectSetByScript = false;
    if (newPhase > inGame) {
        interruption = newPhase;
    } else {
        reachedPhase = newPhase;
        interruption.reset();
    }
    if (newPhase != previousPhase)
        engine::log::info("the player: {} -> {}", phaseName(previousPhase), phaseName(newPhase));
}

bool SessionState::markServerChosen() {
    // If the player isn't in the game yet, the client opens a new connection to the chosen server. So it no
    // longer matters whether the old connection has broken.
    if (reachedPhase != inGame && phase() != loggingOut) changePhase(reachedPhase);
    return tryTransition("the choice of a server", {login, enteringGame, inGame, loggingInAgain}, phase());
}

bool SessionState::markRoleChosen() {
    return tryTransition("the choice of a role", {enteringGame, inGame, loggingInAgain}, phase());
}

bool SessionState::markEnteringGame() {
    return tryTransition("an entry", {login, enteringGame, inGame, loggingInAgain}, enteringGame);
}

bool SessionState::markConnected() {
    const Phase nextPhase = phase() == reconnecting ? loggingInAgain
                            : phase() == login      ? enteringGame
                                                    : phase();
    if (!tryTransition("a connection", {login, enteringGame, inGame, reconnecting, loggingInAgain},
                       nextPhase))
        return false;
    connectCount = 0;
    return true;
}

bool SessionState::markWorldLoaded() {
    if (phase() == reconnecting || phase() == askingToRetry) {
        // The connection broke while the world was loading. After the reconnect, the player is in the game.
        reachedPhase = inGame;
        return true;
    }
    return tryTransition("the world", {login, enteringGame, inGame, loggingInAgain}, inGame);
}

bool SessionState::markReconnecting() {
    if (!tryTransition("a broken connection", {enteringGame, inGame, askingToRetry}, reconnecting))
        return false;
    fromReConnect = true;
    return true;
}

bool SessionState::markReconnectFailed() {
    if (!tryTransition("the end of the attempts", {reconnecting}, askingToRetry)) return false;
    ++connectCount;
    return true;
}

void SessionState::endConnectionInterruption() {
    if (phase() == reconnecting || phase() == loggingInAgain || phase() == askingToRetry)
        changePhase(reachedPhase);
}

bool SessionState::markConnectionLost() {
    return tryTransition(
        "a lost connection",
        {login, enteringGame, inGame, reconnecting, loggingInAgain, askingToRetry, connectionLost},
        connectionLost);
}

bool SessionState::markLoggingOut() {
    // A player at the login stays in the phase `login`, so that he can request the logout again if the SDK
    // doesn't answer.
    if (!tryTransition(
            "a logout",
            {login, enteringGame, inGame, reconnecting, loggingInAgain, askingToRetry, connectionLost},
            phase() == login ? login : loggingOut))
        return false;
    bSystemLoginOut = true;
    return true;
}

void SessionState::markLoggedOut() {
    changePhase(login);
    connectCount = 0;
    isReconnectDisabled = false;
    bSystemLoginOut = false;
}

void SessionState::markLoginWindowOpened() {
    // The player counts as entering and not as being at the login, because he is still connected. At the
    // login, the client wouldn't reconnect when the connection breaks.
    if (isInGame()) reachedPhase = enteringGame;
}

std::int32_t SessionState::reconnect() {
    if (phase() == loggingInAgain) return 2;
    return phase() == reconnecting || isReconnectSetByScript ? 1 : 0;
}

void SessionState::reconnect(std::int32_t state) {
    if (state == 2)
        changePhase(loggingInAgain);
    else if (state != 1 && (phase() == reconnecting || phase() == loggingInAgain))
        changePhase(reachedPhase);
    // State 1 ("reconnecting") is only stored. If phase() became reconnecting, the client wouldn't start to
    // reconnect when the connection breaks.
    isReconnectSetByScript = state == 1;
}

void SessionState::isInGameAsNumber(std::int32_t state) {
    if (state != 1) return markLoginWindowOpened();
    if (interruption)
        reachedPhase = inGame;
    else
        changePhase(inGame);
}

void SessionState::offlineTips(std::int32_t state) {
    isReconnectDisabled = state == 1;
    if (!isReconnectDisabled && phase() == connectionLost) changePhase(reachedPhase);
}

}  // namespace client
