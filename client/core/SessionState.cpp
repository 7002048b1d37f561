#include "client/core/SessionState.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <array>
#include <cstddef>

namespace client {
namespace {

using enum SessionState::Place;

const char* sessionStateName(SessionState::Place place) {
    constexpr std::array names{"login",          "entering", "game", "comingBack",
                               "loggingInAgain", "asked",    "lost", "leaving"};
    return names.at(static_cast<std::size_t>(place));
}

}  // namespace

bool SessionState::go(const char* way, std::initializer_list<Place> from, Place to) {
    if (std::ranges::find(from, place()) == from.end()) {
        engine::log::warn("{}: not from {}", way, sessionStateName(place()));
        return false;
    }
    set(to);
    return true;
}

void SessionState::set(Place to) {
    const Place before = place();
    isReconnectSetByScript = false;
    if (to > game) {
        kept = to;
    } else {
        reached = to;
        kept.reset();
    }
    if (to != before)
        engine::log::plain("the player: {} -> {}", sessionStateName(before), sessionStateName(to));
}

bool SessionState::markServerChosen() {
    // If the player isn't in the game yet, the client opens a new connection to the chosen server. So it no
    // longer matters whether the old connection has broken.
    if (reached != game && place() != leaving) set(reached);
    return go("the choice of a server", {login, entering, game, loggingInAgain}, place());
}

bool SessionState::markRoleChosen() {
    return go("the choice of a role", {entering, game, loggingInAgain}, place());
}

bool SessionState::enter() {
    return go("an entry", {login, entering, game, loggingInAgain}, entering);
}

bool SessionState::markConnected() {
    const Place next = place() == comingBack ? loggingInAgain : place() == login ? entering : place();
    if (!go("a line to the server", {login, entering, game, comingBack, loggingInAgain}, next)) return false;
    connectCount = 0;
    return true;
}

bool SessionState::arrive() {
    if (place() == comingBack || place() == asked) {
        // The connection broke while the world was loading. After the reconnect, the player is in the game.
        reached = game;
        return true;
    }
    return go("the world", {login, entering, game, loggingInAgain}, game);
}

bool SessionState::markReconnecting() {
    if (!go("a broken line", {entering, game, asked}, comingBack)) return false;
    fromReConnect = true;
    return true;
}

bool SessionState::markReconnectFailed() {
    if (!go("the end of the attempts", {comingBack}, asked)) return false;
    ++connectCount;
    return true;
}

void SessionState::endConnectionInterruption() {
    if (place() == comingBack || place() == loggingInAgain || place() == asked) set(reached);
}

bool SessionState::lose() {
    return go("a lost line", {login, entering, game, comingBack, loggingInAgain, asked, lost}, lost);
}

bool SessionState::leave() {
    // A player at the login stays in the state `login`, so that he can request the logout again if the SDK
    // doesn't answer.
    if (!go("a logout", {login, entering, game, comingBack, loggingInAgain, asked, lost},
            place() == login ? login : leaving))
        return false;
    bSystemLoginOut = true;
    return true;
}

void SessionState::markLoggedOut() {
    set(login);
    connectCount = 0;
    isReconnectDisabled = false;
    bSystemLoginOut = false;
}

void SessionState::markLoginWindowOpened() {
    // The player counts as entering and not as being at the login, because he is still connected. At the
    // login, the client wouldn't reconnect when the connection breaks.
    if (isInGame()) reached = entering;
}

std::int32_t SessionState::reconnect() {
    if (place() == loggingInAgain) return 2;
    return place() == comingBack || isReconnectSetByScript ? 1 : 0;
}

void SessionState::reconnect(std::int32_t state) {
    if (state == 2)
        set(loggingInAgain);
    else if (state != 1 && (place() == comingBack || place() == loggingInAgain))
        set(reached);
    // State 1 ("reconnecting") is only stored. If place() became comingBack, the client wouldn't start to
    // reconnect when the connection breaks.
    isReconnectSetByScript = state == 1;
}

void SessionState::isInGameAsNumber(std::int32_t state) {
    if (state != 1) return markLoginWindowOpened();
    if (kept)
        reached = game;
    else
        set(game);
}

void SessionState::offlineTips(std::int32_t state) {
    isReconnectDisabled = state == 1;
    if (!isReconnectDisabled && place() == lost) set(reached);
}

}  // namespace client
