#include "engine/net/TcpSocket.h"
#include "tests/engine/net/RawServer.h"

#include <gmock/gmock.h>

#include <thread>

namespace engine {
namespace {

using Kind = SocketError::Kind;
using namespace std::chrono_literals;

const IpAddress loopbackAddress{IpAddress::Family::ipv4, "127.0.0.1"};

/// Both ends of a connection.
struct TestConnection {
    ListeningSocket listener;
    TcpSocket client{IpAddress::Family::ipv4};
    int serverSocket = -1;

    TestConnection() {
        client.reuseAddress(true);
        client.beginConnect(loopbackAddress, listener.port);
        serverSocket = listener.acceptConnection();
        EXPECT_TRUE(client.waitForConnect(8s));
    }
    ~TestConnection() { closeServerSocket(); }
    void sendToClient(const std::string& bytes) {
        ASSERT_EQ(send(serverSocket, bytes.data(), bytes.size(), 0), static_cast<ssize_t>(bytes.size()));
    }
    void closeServerSocket() {
        if (serverSocket >= 0) close(serverSocket);
        serverSocket = -1;
    }
    /// Waits for bytes and returns their number, or 0 at the end of the connection.
    std::optional<size_t> waitAndRead(std::span<char> buffer) {
        while (true)
            if (const auto count = client.read(buffer)) return count;
    }
};

template <class Call>
std::optional<Kind> thrownErrorKind(Call call) {
    try {
        call();
        return {};
    } catch (const SocketError& error) {
        return error.kind;
    }
}

TEST(TcpSocket, readingDistinguishesNoDataFromAClosedConnection) {
    TestConnection connection;
    char buffer[8];
    EXPECT_TRUE(connection.client.isConnected());
    EXPECT_EQ(connection.client.read(buffer), std::nullopt);
    EXPECT_EQ(connection.client.unreadByteCount(), 0u);

    connection.sendToClient("0123456789");
    EXPECT_EQ(connection.waitAndRead(buffer), 8u);
    EXPECT_EQ(std::string(buffer, 8), "01234567");
    EXPECT_EQ(connection.client.unreadByteCount(), 2u);
    connection.closeServerSocket();
    EXPECT_EQ(connection.waitAndRead(buffer), 2u);
    EXPECT_TRUE(connection.client.isConnected());
    EXPECT_EQ(connection.waitAndRead(buffer), 0u);
    EXPECT_FALSE(connection.client.isConnected());
}

TEST(TcpSocket, writeWaitsUntilAllBytesAreSent) {
    TestConnection connection;
    const std::string largeMessage(20 << 20, 'x');
    std::string received;
    std::thread serverThread([&] {
        std::string piece(1 << 16, 0);
        while (received.size() < largeMessage.size())
            received.append(piece.data(), static_cast<size_t>(
                                              recv(connection.serverSocket, piece.data(), piece.size(), 0)));
    });
    connection.client.write(largeMessage);
    serverThread.join();
    EXPECT_TRUE(received == largeMessage);

    connection.client.writeTimeout = 1ms;  // from here on, the server doesn't read
    EXPECT_EQ(thrownErrorKind([&] { connection.client.write(largeMessage); }), Kind::network);
    EXPECT_FALSE(connection.client.isConnected());
}

TEST(TcpSocket, writingToAClosedConnectionReportsANetworkError) {
    TestConnection connection;
    connection.closeServerSocket();
    std::optional<Kind> errorKind;
    while (!(errorKind = thrownErrorKind([&] { connection.client.write("anybody?"); }))) {
    }
    EXPECT_EQ(errorKind, Kind::network);
    EXPECT_FALSE(connection.client.isConnected());
}

TEST(TcpSocket, shutDownWorksAfterTheServerHasClosedTheConnection) {
    TestConnection connection;
    connection.client.write("unheard");  // the server closes without reading it, which resets the connection
    connection.closeServerSocket();
    EXPECT_TRUE(connection.client.isConnected());
    EXPECT_EQ(thrownErrorKind([&] { connection.client.shutDown(); }), std::nullopt);
    EXPECT_FALSE(connection.client.isConnected());
}

TEST(TcpSocket, socketErrorsReportTheKindOfFailure) {
    ListeningSocket closedSocket;
    closedSocket.close();
    char buffer[8];
    TcpSocket socket(IpAddress::Family::ipv4);
    const struct {
        const char* name;
        std::function<void()> call;
        std::optional<Kind> kind;
    } steps[] = {
        {"read before the connection", [&] { socket.read(buffer); }, Kind::wrongState},
        {"wait without beginConnect", [&] { socket.waitForConnect(1ms); }, Kind::wrongState},
        {"no address",
         [&] {
             socket.beginConnect({IpAddress::Family::ipv4, "somewhere"}, 80);
         },
         Kind::invalidArgument},
        {"no port", [&] { socket.beginConnect(loopbackAddress, 70000); }, Kind::invalidArgument},
        {"wrong family",
         [&] {
             socket.beginConnect({IpAddress::Family::ipv6, "::1"}, 80);
         },
         Kind::invalidArgument},
        {"nobody listens",
         [&] {
             socket.beginConnect(loopbackAddress, closedSocket.port);
             socket.waitForConnect(8s);
         },
         Kind::network},
        {"shut down before the connection", [&] { socket.shutDown(); }, Kind::wrongState},
        {"close", [&] { socket.close(); }, {}},
        {"write after close", [&] { socket.write("x"); }, Kind::closed},
        {"connect after close", [&] { socket.beginConnect(loopbackAddress, 80); }, Kind::closed},
        {"close again", [&] { socket.close(); }, {}},
    };
    for (const auto& [name, call, kind] : steps) EXPECT_EQ(thrownErrorKind(call), kind) << name;

    TestConnection connection;
    EXPECT_EQ(
        thrownErrorKind([&] { connection.client.beginConnect(loopbackAddress, connection.listener.port); }),
        Kind::wrongState);
}

TEST(TcpSocket, aSocketCanConnectAgainAfterATimeout) {
    // A server whose queue is full doesn't answer further connections, so waitForConnect() times out.
    ListeningSocket busyServer(0);
    std::vector<std::unique_ptr<TcpSocket>> queue;
    do {
        queue.push_back(std::make_unique<TcpSocket>(IpAddress::Family::ipv4));
        queue.back()->beginConnect(loopbackAddress, busyServer.port);
    } while (queue.back()->waitForConnect(20ms));
    TcpSocket& timedOutSocket = *queue.back();
    EXPECT_FALSE(timedOutSocket.isConnected());

    ListeningSocket idleServer;
    timedOutSocket.beginConnect(loopbackAddress, idleServer.port);
    EXPECT_TRUE(timedOutSocket.waitForConnect(8s));
    EXPECT_TRUE(timedOutSocket.isConnected());
    timedOutSocket.shutDown();
    char byte;
    const int serverSocket = idleServer.acceptConnection();
    EXPECT_EQ(recv(serverSocket, &byte, 1, 0), 0);
    close(serverSocket);
}

}  // namespace
}  // namespace engine
