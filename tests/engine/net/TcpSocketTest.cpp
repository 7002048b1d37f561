#include "engine/net/TcpSocket.h"
#include "tests/engine/net/RawServer.h"

#include <gmock/gmock.h>

#include <thread>

namespace engine {
namespace {

using Kind = SocketError::Kind;
using namespace std::chrono_literals;

const IpAddress here{IpAddress::Family::ipv4, "127.0.0.1"};

/// Both ends of a connection.
struct Line {
    Listener listener;
    TcpSocket client{IpAddress::Family::ipv4};
    int server = -1;

    Line() {
        client.reuseAddress(true);
        client.beginConnect(here, listener.port);
        server = listener.acceptConnection();
        EXPECT_TRUE(client.waitForConnect(8s));
    }
    ~Line() { closeServerSocket(); }
    void say(const std::string& bytes) {
        ASSERT_EQ(send(server, bytes.data(), bytes.size(), 0), static_cast<ssize_t>(bytes.size()));
    }
    void closeServerSocket() {
        if (server >= 0) close(server);
        server = -1;
    }
    /// Waits for bytes and returns their number, or 0 at the end of the connection.
    std::optional<size_t> read(std::span<char> into) {
        while (true)
            if (const auto count = client.read(into)) return count;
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
    Line line;
    char buffer[8];
    EXPECT_TRUE(line.client.isConnected());
    EXPECT_EQ(line.client.read(buffer), std::nullopt);
    EXPECT_EQ(line.client.unreadByteCount(), 0u);

    line.say("0123456789");
    EXPECT_EQ(line.read(buffer), 8u);
    EXPECT_EQ(std::string(buffer, 8), "01234567");
    EXPECT_EQ(line.client.unreadByteCount(), 2u);
    line.closeServerSocket();
    EXPECT_EQ(line.read(buffer), 2u);
    EXPECT_TRUE(line.client.isConnected());
    EXPECT_EQ(line.read(buffer), 0u);
    EXPECT_FALSE(line.client.isConnected());
}

TEST(TcpSocket, writeWaitsUntilAllBytesAreSent) {
    Line line;
    const std::string frame(20 << 20, 'x');
    std::string received;
    std::thread server([&] {
        std::string piece(1 << 16, 0);
        while (received.size() < frame.size())
            received.append(piece.data(),
                            static_cast<size_t>(recv(line.server, piece.data(), piece.size(), 0)));
    });
    line.client.write(frame);
    server.join();
    EXPECT_TRUE(received == frame);

    line.client.writeTimeout = 1ms;  // from here on, the server doesn't read
    EXPECT_EQ(thrownErrorKind([&] { line.client.write(frame); }), Kind::network);
    EXPECT_FALSE(line.client.isConnected());
}

TEST(TcpSocket, writingToAClosedConnectionReportsANetworkError) {
    Line line;
    line.closeServerSocket();
    std::optional<Kind> failure;
    while (!(failure = thrownErrorKind([&] { line.client.write("anybody?"); }))) {
    }
    EXPECT_EQ(failure, Kind::network);
    EXPECT_FALSE(line.client.isConnected());
}

TEST(TcpSocket, shutDownWorksAfterTheServerHasClosedTheConnection) {
    Line line;
    line.client.write("unheard");  // the server closes without reading it, which resets the connection
    line.closeServerSocket();
    EXPECT_TRUE(line.client.isConnected());
    EXPECT_EQ(thrownErrorKind([&] { line.client.shutDown(); }), std::nullopt);
    EXPECT_FALSE(line.client.isConnected());
}

TEST(TcpSocket, socketErrorsReportTheKindOfFailure) {
    Listener nobody;
    nobody.close();
    char buffer[8];
    TcpSocket socket(IpAddress::Family::ipv4);
    const struct {
        const char* name;
        std::function<void()> call;
        std::optional<Kind> kind;
    } steps[] = {
        {"read before the connection", [&] { socket.read(buffer); }, Kind::state},
        {"wait for nothing", [&] { socket.waitForConnect(1ms); }, Kind::state},
        {"no address",
         [&] {
             socket.beginConnect({IpAddress::Family::ipv4, "somewhere"}, 80);
         },
         Kind::argument},
        {"no port", [&] { socket.beginConnect(here, 70000); }, Kind::argument},
        {"wrong family",
         [&] {
             socket.beginConnect({IpAddress::Family::ipv6, "::1"}, 80);
         },
         Kind::argument},
        {"nobody listens",
         [&] {
             socket.beginConnect(here, nobody.port);
             socket.waitForConnect(8s);
         },
         Kind::network},
        {"shut down before the connection", [&] { socket.shutDown(); }, Kind::state},
        {"close", [&] { socket.close(); }, {}},
        {"write after the end", [&] { socket.write("x"); }, Kind::closed},
        {"connect after the end", [&] { socket.beginConnect(here, 80); }, Kind::closed},
        {"close again", [&] { socket.close(); }, {}},
    };
    for (const auto& [name, call, kind] : steps) EXPECT_EQ(thrownErrorKind(call), kind) << name;

    Line line;
    EXPECT_EQ(thrownErrorKind([&] { line.client.beginConnect(here, line.listener.port); }), Kind::state);
}

TEST(TcpSocket, aSocketCanConnectAgainAfterATimeout) {
    // A server whose queue is full doesn't answer further connections, so waitForConnect() times out.
    Listener busy(0);
    std::vector<std::unique_ptr<TcpSocket>> queue;
    do {
        queue.push_back(std::make_unique<TcpSocket>(IpAddress::Family::ipv4));
        queue.back()->beginConnect(here, busy.port);
    } while (queue.back()->waitForConnect(20ms));
    TcpSocket& late = *queue.back();
    EXPECT_FALSE(late.isConnected());

    Listener free;
    late.beginConnect(here, free.port);
    EXPECT_TRUE(late.waitForConnect(8s));
    EXPECT_TRUE(late.isConnected());
    late.shutDown();
    char byte;
    const int server = free.acceptConnection();
    EXPECT_EQ(recv(server, &byte, 1, 0), 0);
    close(server);
}

}  // namespace
}  // namespace engine
