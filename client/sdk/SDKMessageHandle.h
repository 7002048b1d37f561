#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

enum class SDKMessageType : std::int32_t {
    ON_NOTIFICATION = 0,
    ON_CHANGE_NET_STATE = 1,  ///< the kind of network, like "wifi", see SDKInfo
    ON_LOGIN = 2,             ///< the account, a JSON object
    ON_GET_INFO = 3,          ///< data about the phone, a JSON object
    ON_LOGOUT = 4,
    ON_CLICK_RETRY = 5,
    ON_CHANGE_USER = 6,    ///< the new account, a JSON object
    ON_PICTURE_STATE = 7,  ///< the picture that the player picked
    ON_IOSHOME_STATE = 8,
};

/// Handles the messages of the platform SDK. A message consists of the number of its type, ";" and its data.
/// Messages may arrive late, twice, in any order or damaged. Invalid ones change nothing. Main thread only.
class SDKMessageHandle : public engine::Permanent {
public:
    /// Returns false if the type of the message is unknown.
    static bool HandleMessage(const std::string& msg);

    /// Closes all connections before another account logs in.
    static void beforeReLogin();
    /// Returns to the login. While there is no network, a message asks the player to try again.
    static void reLogin(const engine::Value& eventData = {});
};

}  // namespace client
