#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// The kinds of messages from the platform SDK. Each message begins with its number.
enum class SDKMessageType : std::int32_t {
    ON_NOTIFICATION = 0,
    ON_CHANGE_NET_STATE = 1,  ///< "wifi", see SDKInfo
    ON_LOGIN = 2,             ///< the account, a JSON object
    ON_GET_INFO = 3,          ///< the facts of the phone, a JSON object
    ON_LOGOUT = 4,
    ON_CLICK_RETRY = 5,
    ON_CHANGE_USER = 6,    ///< as ON_LOGIN
    ON_PICTURE_STATE = 7,  ///< the picture that the player picked
    ON_IOSHOME_STATE = 8,
};

/// Carries out the messages of the platform SDK: a number, ";" and what belongs to it. They may come late,
/// twice, in any order or broken; one that makes no sense changes nothing. Main thread only.
class SDKMessageHandle : public engine::Permanent {
public:
    /// False for a message of no known kind.
    static bool HandleMessage(const std::string& msg);

    /// Ends all connections before somebody else logs in.
    static void beforeReLogin();
    /// Back to the login. Without a network the player is asked to try again, until there is one.
    static void reLogin(const engine::Value& o = {});
};

}  // namespace client
