#pragma once

#include "client/net/ByteArrayBuffer.h"
#include "engine/core/Cipher.h"
#include "engine/core/Shared.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace engine {
class TcpSocket;
}

namespace client {

class ProtoMessage;

/// A request that consists only of its message number.
struct BaseCmd {
    std::int32_t typeId;
};

/// A connection to a game server, created and kept by the ConnectionManager. Sending blocks until the system
/// has taken the whole message. client/net/README.md describes the format of the packets. Main thread only.
class Connection : public engine::Shared {
public:
    static constexpr std::int32_t MAIN_SOCKET = 1;  ///< the game server
    static constexpr std::int32_t CHAT_SOCKET = 2;
    static constexpr std::int32_t KUAFU_SOCKET = 3;       ///< for games with players of other servers
    static constexpr std::int32_t VALIDATION_SOCKET = 4;  ///< the gateway, which finds the game server

    explicit Connection(std::int32_t socket_type);
    ~Connection() override;

    const std::int32_t socket_type;

    /// Returns at once, and does nothing if the connection is already open. Otherwise, within 8 s, either the
    /// event "CONNECT_SUCCESS" is raised, or closeConnection() handles the failure.
    void connect(const std::string& server, std::int32_t port);
    bool isConnecting() const { return connectAttempt != nullptr; }
    bool isConnect() const;
    void close();

    static constexpr int maxWaitSeconds = 8;  ///< for connecting, and for the answer to a login
    /// Bytes that have arrived since the connection was opened, including those that haven't been read yet.
    std::size_t receivedByteCount() const;
    /// Number of packets handled since this object was created, including one whose handlers are still
    /// running.
    std::size_t handledPacketCount() const { return packetCount; }

    void sendMsg(const ProtoMessage& message);
    void sendMsg(BaseCmd command);
    /// Sends an encoded message, or drops it if there is no connection. Returns -1 if the connection to the
    /// game server broke before the system had taken the whole message, else 0.
    std::int32_t sendBytes(std::int32_t msgid, std::string_view body);

    /// Called once a frame. Continues an attempt to connect, or handles up to bagMax packets. While packets
    /// are left in the buffer, the socket isn't read, so a flood of packets has to wait at the server. If a
    /// listener throws, the remaining packets are handled in the next frame. After a logout, they are
    /// dropped.
    void onBagTimer();
    static constexpr int bagMax = 30;

    /// Handles one packet: raises "MSG_TRACE", shows an error to the player, calls the scripts' handlers and
    /// raises the event named after the packet's number. A script's handler may prevent that last event.
    static void handler(std::string_view packetBytes);

    /// Converts an IPv4 address for phones in an IPv6 network. Any other host is returned unchanged.
    static std::string FromIPv4ToIPv6(const std::string& host);

private:
    struct ConnectAttempt;

    void continueConnecting();
    std::optional<std::string_view> nextPacket(bool& mayReadSocket);
    std::string_view toSocketByteArrayMsg(std::int32_t msgid, std::string_view body);
    std::string eightDESEncry();
    static void logShopMessageTime(std::int32_t msgid);
    /// Handles a failure. On the connection to the game server, reconnects. On the connection to the gateway,
    /// shows the player the text with this id.
    void closeConnection(std::int32_t textId) const;

    std::unique_ptr<ConnectAttempt> connectAttempt;  // null unless the client is connecting
    std::unique_ptr<engine::TcpSocket> socket;       // null until an attempt has succeeded, and after close()
    ByteArrayBuffer buffer;
    std::size_t bytesRead = 0;
    std::size_t packetCount = 0;

    std::string outgoingPacket;  // the latest packet to the server; a member, so that its memory is reused
    std::int32_t serialNumber = 0;
    std::optional<engine::Cipher> tokenCipher;
};

}  // namespace client
