#pragma once

#include "engine/app/StoredSettings.h"

namespace client {

/// The game servers that a player may choose from. So far only the choice of the last time, which is stored.
struct ServerListData {
    static constexpr const char* LASTTIME_LOGIN_INFO = "LASTTIME_LOGIN_INFO";

    static void DelLastLoginInfoInPlayerPrefs() {
        engine::StoredSettings::getInstance().remove(LASTTIME_LOGIN_INFO);
    }
};

}  // namespace client
