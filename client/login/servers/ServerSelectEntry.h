#pragma once

#include "client/login/servers/ServerListData.h"
#include "engine/core/Value.h"
#include "engine/net/Network.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace client {

class ServerSelectAgreement;

/// Handles the enter button of the server selection. It tells the player why he can't enter the chosen
/// server, or looks up the server's address and starts the login. Main thread only.
class ServerSelectEntry : public engine::Shared {
public:
    /// `serverListData` is null until the centre server has answered the login. `agreement` is null if the
    /// player needn't accept one. Returns true if the chosen server was under maintenance, closed or full
    /// according to its last known state. The caller should then request its current state.
    bool onEnterClick(const std::shared_ptr<ServerListData>& serverListData,
                      const std::shared_ptr<ServerSelectAgreement>& agreement);
    /// Ignores presses of the enter button for one second.
    void blockEnterButton();
    /// Cancels the lookup of the server's address. Has no effect once the login has begun.
    void cancelLookup();
    void dispose();

private:
    using Server = ServerListData::Server;
    using Address = std::optional<engine::IpAddress>;

    bool meetsEntryRequirements(const Server& server, const std::shared_ptr<ServerListData>& serverListData,
                                const std::shared_ptr<ServerSelectAgreement>& agreement);
    void findAddressAndConnect(const Server& server);
    void onLookupFinished(std::uint32_t lookupNumber, const Address& address);
    void onAddressNotFound(float elapsed);
    void connect(const OneServerData& server, const engine::IpAddress& address);
    void onNetworkChange(const engine::Value& argument);

    double lastTime = -10;  ///< for one second after this real time, the enter button ignores presses
    Server pendingServer;   ///< the server whose address is being looked up, or null
    std::uint32_t latestLookupNumber = 0;
};

}  // namespace client
