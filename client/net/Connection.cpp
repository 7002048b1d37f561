#include "client/net/Connection.h"

#include "client/config/LanUtil.h"
#include "client/core/Deployment.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/net/ConnectionManager.h"
#include "client/proto/ProtoClass.h"
#include "client/proto/ProtobufNet.h"
#include "client/sdk/SDKInfo.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/app/Clock.h"
#include "engine/core/ByteReader.h"
#include "engine/core/Digest.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/net/TcpSocket.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstring>
#include <future>
#include <utility>
#include <vector>

namespace client {
namespace {

using engine::IpAddress;

/// The buffer into which sockets are read. All connections share it.
std::array<char, 5'242'880> socketReadBuffer;

/// The number is part of the class's name: 10100001 for "Proto10100001".
std::int32_t messageNumberOf(const ProtoMessage& message) {
    constexpr std::string_view prefix = "Proto";
    return engine::readNumber<std::int32_t>(std::string_view(message.getClass().name).substr(prefix.size()));
}

}  // namespace

/// Looks up the host's address, then connects to it. tryToConnect() throws if the attempt has failed.
struct Connection::ConnectAttempt {
    ConnectAttempt(const std::string& server, std::int32_t port)
        : host(SDKInfo::isIPv4 ? server : FromIPv4ToIPv6(server)),
          port(port),
          addressLookup(engine::network::beginHostLookup(host)) {}

    const std::string host;
    const std::int32_t port;
    const double deadline = engine::Clock::getInstance().realSeconds() + maxWaitSeconds;
    std::future<std::vector<IpAddress>> addressLookup;
    std::unique_ptr<engine::TcpSocket> socket;  // null until the address is known

    bool tryToConnect() {
        constexpr std::chrono::milliseconds noWait{0};
        if (!socket && addressLookup.wait_for(noWait) == std::future_status::ready) openSocket();
        if (socket && socket->waitForConnect(noWait)) return true;
        if (engine::Clock::getInstance().realSeconds() > deadline)
            throw engine::Error("no answer for {} s", maxWaitSeconds);
        return false;
    }

private:
    void openSocket() {
        const auto family = SDKInfo::isIPv4 ? IpAddress::Family::ipv4 : IpAddress::Family::ipv6;
        const std::vector<IpAddress> hostAddresses = addressLookup.get();
        const auto address = std::ranges::find(hostAddresses, family, &IpAddress::family);
        if (address == hostAddresses.end())
            throw engine::Error("the host '{}' has no address of this network's kind, IPv4 or IPv6", host);
        socket = std::make_unique<engine::TcpSocket>(family);
        if (SDKInfo::isIPv4) socket->reuseAddress(true);
        socket->beginConnect(*address, port);
    }
};

Connection::Connection(std::int32_t socket_type) : socket_type(socket_type) {}
Connection::~Connection() = default;

bool Connection::isConnect() const {
    return socket && socket->isConnected();
}

std::string Connection::FromIPv4ToIPv6(const std::string& host) {
    const auto address = IpAddress::parse(host);
    if (!address || address->family != IpAddress::Family::ipv4) return host;
    std::string ipv6Address = "64:ff9b::";
    std::string_view remainingText = address->text;
    for (int part = 0; part < 4; ++part) {
        const std::size_t end = std::min(remainingText.find('.'), remainingText.size());
        ipv6Address += fmt::format("{}{:02x}", part == 2 ? ":" : "",
                                   engine::readNumber<std::int32_t>(remainingText.substr(0, end)));
        remainingText.remove_prefix(std::min(end + 1, remainingText.size()));
    }
    return ipv6Address;
}

void Connection::connect(const std::string& server, std::int32_t port) {
    if (isConnect()) return;
    if (engine::network::reachability(server) == engine::network::Reachability::none) {
        engine::log::info("no network to reach {}", server);
        return closeConnection(LanUtil::notConnectedTextId);
    }
    connectAttempt = std::make_unique<ConnectAttempt>(server, port);
}

void Connection::continueConnecting() {
    try {
        if (!connectAttempt->tryToConnect()) return;
    } catch (const engine::Error& error) {
        engine::log::warn("Failed to connect=>{}", error.what());
        connectAttempt = nullptr;
        return closeConnection(LanUtil::notConnectedTextId);
    }
    socket = std::move(std::exchange(connectAttempt, nullptr)->socket);
    buffer.clear();
    bytesRead = 0;
    serialNumber = 0;
    MsgUtil::callFunc(EventsDefine::CONNECT_SUCCESS, socket_type);
}

std::size_t Connection::receivedByteCount() const {
    return bytesRead + (isConnect() ? socket->unreadByteCount() : 0);
}

void Connection::close() {
    if (socket_type == MAIN_SOCKET) GlobalVar::serverOrderCount = 0;  // the player has left the queue
    connectAttempt = nullptr;
    // The buffer isn't cleared: packets that have already arrived are still handled in this frame.
    if (const auto oldSocket = std::exchange(socket, nullptr); oldSocket && oldSocket->isConnected())
        engine::runGuarded("closing a connection", [&] { oldSocket->shutDown(); });
}

void Connection::closeConnection(std::int32_t textId) const {
    if (socket_type == MAIN_SOCKET) {
        ConnectionManager::getInstace().errorAlert(LanUtil::getValue(LanUtil::connectionLostTextId), true);
    } else if (socket_type == VALIDATION_SOCKET) {
        OperateAlert::show(LanUtil::getValue(textId));
        closeWindow(WindowDefine::ActivityIndicatorWindow);
    }
}

void Connection::sendMsg(const ProtoMessage& message) {
    if (!isConnect()) return closeConnection(LanUtil::notConnectedTextId);
    try {
        sendBytes(messageNumberOf(message), ProtobufNet::Serialize(message));
    } catch (const engine::Error& error) {
        engine::log::error("{} can't be sent: {}", message.getClass().name, error.what());
        closeConnection(LanUtil::connectionLostTextId);
    }
}

void Connection::sendMsg(BaseCmd command) {
    if (!isConnect()) return closeConnection(LanUtil::notConnectedTextId);
    sendBytes(command.typeId, {});
}

/// Logs the time of each message to and from the shop, to see how long players wait for the shop.
void Connection::logShopMessageTime(std::int32_t msgid) {
    constexpr std::array shopMessageIds{10119001, 10119002, 10121001, 50119001, 50121001};
    if (std::ranges::find(shopMessageIds, msgid) != shopMessageIds.end())
        engine::log::info("message {} at {} s", msgid, engine::Clock::getInstance().realTime());
}

std::int32_t Connection::sendBytes(std::int32_t msgid, std::string_view body) {
    logShopMessageTime(msgid);
    if (!socket) return 0;
    const std::string_view packetBytes = toSocketByteArrayMsg(msgid, body);
    try {
        socket->write(packetBytes);
        return 0;
    } catch (const engine::SocketError& error) {
        engine::log::error("Socket错误 sendToSocket发送失败 ：{} msg.id {}", error.what(), msgid);
    }
    // The server may have received a part of this packet, so no other packet can follow on this connection.
    close();
    closeConnection(LanUtil::connectionLostTextId);
    return socket_type == MAIN_SOCKET ? -1 : 0;
}

std::string_view Connection::toSocketByteArrayMsg(std::int32_t msgid, std::string_view body) {
    constexpr std::size_t checksummedDataOffset = 8;
    outgoingPacket.clear();
    engine::appendNumber(outgoingPacket, static_cast<std::int32_t>(body.size() + 20));
    engine::appendNumber(outgoingPacket, std::uint32_t{0});  // room for the checksum, which is computed below
    outgoingPacket += eightDESEncry();
    engine::appendNumber(outgoingPacket, msgid);
    engine::appendNumber(outgoingPacket, std::int32_t{0});
    outgoingPacket += body;

    const std::uint32_t checksum =
        engine::crc32(std::string_view(outgoingPacket).substr(checksummedDataOffset),
                      engine::crc32(Deployment::getInstance().checksumPrefix));
    std::memcpy(outgoingPacket.data() + 4, &checksum, sizeof(checksum));
    return outgoingPacket;
}

std::string Connection::eightDESEncry() {
    const Deployment& deployment = Deployment::getInstance();
    if (!tokenCipher) {
        std::string iv;
        engine::appendNumber(iv, deployment.tokenStartVector);
        std::ranges::reverse(iv);
        tokenCipher.emplace(engine::Cipher::Kind::des, deployment.tokenKey,
                            engine::Cipher::Options{.mode = engine::Cipher::Mode::cbc, .iv = iv});
    }
    const auto now = std::chrono::round<std::chrono::seconds>(engine::Clock::getInstance().now());
    std::string plaintext;
    engine::appendNumber(plaintext, static_cast<std::int32_t>(now.time_since_epoch().count()));
    engine::appendNumber(plaintext, ++serialNumber);
    std::string token = tokenCipher->encrypt(plaintext);
    token.resize(8);  // the second encrypted block only contains padding
    return token;
}

void Connection::onBagTimer() {
    if (connectAttempt) return continueConnecting();
    const ConnectionManager& connections = ConnectionManager::getInstace();
    const std::uint32_t logoutCountBefore = connections.logoutCount;
    bool mayReadSocket = true;
    for (int handledCount = 0; handledCount < bagMax && connections.logoutCount == logoutCountBefore;
         ++handledCount) {
        const auto packetBytes = nextPacket(mayReadSocket);
        if (!packetBytes) return;
        ++packetCount;
        handler(*packetBytes);
    }
}

/// The socket is read at most once per call of onBagTimer(), and only if the buffer has no complete packet
/// left. So packets that arrived before the connection broke are handled before the break is noticed.
std::optional<std::string_view> Connection::nextPacket(bool& mayReadSocket) {
    try {
        if (const auto bufferedPacket = buffer.split()) return bufferedPacket;
        if (!isConnect() || !std::exchange(mayReadSocket, false)) return std::nullopt;
        const auto byteCount = socket->read(socketReadBuffer);
        if (!byteCount) return std::nullopt;
        if (*byteCount == 0) throw engine::Error("the server has closed the connection");
        bytesRead += *byteCount;
        buffer.pushByteArray({socketReadBuffer.data(), *byteCount});
        return buffer.split();
    } catch (const engine::Error& error) {
        engine::log::warn("connection {}: {}", socket_type, error.what());
        const bool wasOpen = socket != nullptr;
        close();
        if (wasOpen) closeConnection(LanUtil::notConnectedTextId);
        return std::nullopt;
    }
}

}  // namespace client
