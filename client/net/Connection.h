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

/// A request that is nothing but its number.
struct BaseCmd {
    std::int32_t typeId;
};

/// One line to a game server, made and kept by the ConnectionManager. Sending waits until the system has
/// taken all of it. README.md shows the bytes. Main thread only.
class Connection : public engine::Shared {
public:
    static constexpr std::int32_t MAIN_SOCKET = 1;  ///< the game server
    static constexpr std::int32_t CHAT_SOCKET = 2;
    static constexpr std::int32_t KUAFU_SOCKET = 3;       ///< the game of another server
    static constexpr std::int32_t VALIDATION_SOCKET = 4;  ///< the gateway, which names the game server

    explicit Connection(std::int32_t socket_type);
    ~Connection() override;

    const std::int32_t socket_type;

    /// Returns at once. Within 8 s comes "CONNECT_SUCCESS" or a word to the player.
    void connect(const std::string& server, std::int32_t port);
    bool isConnecting() const { return attempt != nullptr; }
    bool isConnect() const;
    void close();

    static constexpr int mostSeconds = 8;  ///< for an attempt to connect
    /// Of all that has come since the line was opened, served or not.
    std::size_t receivedBytes() const;
    /// Packets since it was made. The one that is being served counts.
    std::size_t servedPackets() const { return packets; }

    void sendMsg(const ProtoMessage& message);
    void sendMsg(BaseCmd command);
    /// For a message that is encoded already. -1 when the line to the game server broke before all of it was
    /// taken, else 0. Without a line it is dropped.
    std::int32_t sendBytes(std::int32_t msgid, std::string_view body);

    /// Once a frame: goes on connecting, or serves what has come, but no more than bagMax packets. While some
    /// wait nothing is read, so a flood waits at the server. A failing listener ends it for this frame, a
    /// logout for good.
    void onBagTimer();
    static constexpr int bagMax = 30;

    /// Serves one packet: the event "MSG_TRACE", a word to the player about an error, the scripts' handlers,
    /// and, unless one of these keeps it, the event named after its number.
    static void handler(std::string_view frame);

    /// What a phone in an IPv6 network calls an IPv4 address. Any other host comes back as it is.
    static std::string FromIPv4ToIPv6(const std::string& host);

private:
    struct Attempt;

    void goOnConnecting();
    std::optional<std::string_view> nextFrame(bool& mayRead);
    std::string_view toSocketByteArrayMsg(std::int32_t msgid, std::string_view body);
    std::string eightDESEncry();
    static void logShopTime(std::int32_t msgid);
    /// A failure is shown to the player, or begins to reconnect. The text is one of the language table.
    void closeConnection(std::int32_t textKey) const;

    std::unique_ptr<Attempt> attempt;           // while one is under way
    std::unique_ptr<engine::TcpSocket> socket;  // only while connected, or broken since
    ByteArrayBuffer buffer;
    std::size_t readBytes = 0;
    std::size_t packets = 0;

    std::string frameBytes;  // the latest sent, kept for its memory
    std::int32_t serialNumber = 0;
    std::optional<engine::Cipher> tokenCipher;
};

}  // namespace client
