#pragma once

#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "engine/core/Shared.h"

#include <string>

namespace client {

/// The world of a player who has entered the game. So far it only knows that he has. There is one for the
/// whole process, which each entry starts anew. Main thread only.
class GameWorld : public engine::Shared {
public:
    void init() {
        MsgUtil::addEventListener(EventsDefine::CONFIG_LOADED, {this, &GameWorld::onConfigLoaded});
    }
    void dispose() {
        MsgUtil::removeEventListener(EventsDefine::CONFIG_LOADED, {this, &GameWorld::onConfigLoaded});
    }

    // Nothing yet: the blur behind a window, and the effect under the finger.
    void checkBlurEffect(bool /*on*/, bool /*force*/) {}
    void onWinChangeDestroyEff(const std::string& /*winName*/) {}

private:
    void onConfigLoaded(const engine::Value&) {
        GlobalVar::isInGame = 1;
        GlobalVar::reconnect = 0;
    }
};

}  // namespace client
