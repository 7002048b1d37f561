#pragma once

#include "client/login/servers/ServerListData.h"
#include "engine/core/Value.h"
#include "engine/net/Network.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace client {

class ServerSelectAgreement;

/// From the enter button to the gateway of the chosen server: tells the player why he can't go there, or
/// finds its address and starts the login. Main thread only.
class ServerSelectEntry : public engine::Shared {
public:
    /// `account` is null until the login is answered, `agreement` if none is needed. True if the server lets
    /// nobody in according to its latest state, which the caller should then ask for again.
    bool onEnterClick(const std::shared_ptr<ServerListData>& account,
                      const std::shared_ptr<ServerSelectAgreement>& agreement);
    /// Ignores presses for one second.
    void wait();
    /// Cancels the search for the server's address. Has no effect once the login has begun.
    void stop();
    void dispose();

private:
    using Server = ServerListData::Server;
    using Address = std::optional<engine::IpAddress>;

    bool mayTry(const Server& server, const std::shared_ptr<ServerListData>& account,
                const std::shared_ptr<ServerSelectAgreement>& agreement);
    void findAddress(const Server& server);
    void onAddress(std::uint32_t number, const Address& address);
    void onNoAddress(float elapsed);
    void connect(const OneServerData& server, const engine::IpAddress& address);
    void onNetworkChange(const engine::Value& argument);

    double lastTime = -10;  ///< real time of the latest press that counted
    Server wanted;          ///< whose address is being looked up
    std::uint32_t lookUps = 0;
};

}  // namespace client
