// Measures how long a Connection takes to send and receive packets, compared with bare loops that do only
// what is necessary. The game server is on this machine. The counter "ratio" is the Connection's time divided
// by that of the bare loop.

#include "client/core/Deployment.h"
#include "client/core/MsgUtil.h"
#include "client/net/Connection.h"
#include "engine/core/ByteReader.h"
#include "engine/core/Cipher.h"
#include "engine/core/Digest.h"
#include "engine/net/Network.h"

#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <new>
#include <thread>

namespace {

thread_local std::size_t allocationCount = 0;

}  // namespace

// Not inlined, or the compiler would warn that new and free() don't match.
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++allocationCount;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}

namespace client {
namespace {

constexpr int packetCount = 1'000'000;
constexpr int turnCount = 5;
constexpr std::int32_t messageNumber = 10105001;
const std::string messageBody = "twenty bytes of body";

/// Accepts one client and runs `serve` with it on a thread.
class LoopbackServer {
public:
    explicit LoopbackServer(std::function<void(int)> serve)
        : listeningSocket(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof(address);
        auto* const genericAddress = reinterpret_cast<sockaddr*>(&address);
        if (bind(listeningSocket, genericAddress, size) != 0 || listen(listeningSocket, 1) != 0) std::abort();
        getsockname(listeningSocket, genericAddress, &size);
        port = ntohs(address.sin_port);
        thread = std::thread([this, serve] {
            const int clientSocket = accept(listeningSocket, nullptr, nullptr);
            serve(clientSocket);
            close(clientSocket);
        });
    }
    ~LoopbackServer() {
        thread.join();
        close(listeningSocket);
    }

    int port = 0;

private:
    int listeningSocket;
    std::thread thread;
};

void discardReceivedBytes(int clientSocket) {
    static char bytes[1 << 20];
    while (recv(clientSocket, bytes, sizeof(bytes), 0) > 0) {
    }
}

std::string packetBytes() {
    std::string bytes;
    engine::appendNumber(bytes, static_cast<std::int32_t>(messageBody.size() + 8));
    engine::appendNumber(bytes, messageNumber);
    engine::appendNumber(bytes, std::int32_t{0});
    return bytes + messageBody;
}

void sendPackets(int clientSocket, int count) {
    std::string batch;
    for (int i = 0; i < 1000; ++i) batch += packetBytes();
    for (int sentPacketCount = 0; sentPacketCount < count; sentPacketCount += 1000)
        for (std::string_view unsentBytes = batch; !unsentBytes.empty();)
            unsentBytes.remove_prefix(static_cast<std::size_t>(
                ::send(clientSocket, unsentBytes.data(), unsentBytes.size(), MSG_NOSIGNAL)));
}

int connectSocket(int port) {
    const int clientSocket = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    if (connect(clientSocket, reinterpret_cast<sockaddr*>(&address), sizeof(address)) != 0) std::abort();
    return clientSocket;
}

std::shared_ptr<Connection> connectTo(const LoopbackServer& server) {
    Deployment& deployment = Deployment::getInstance();
    deployment.checksumPrefix = "sample-";
    deployment.tokenKey = "sample--";
    engine::network::simulateReachability(engine::network::Reachability::local);
    // The rest of the client ignores chat connections.
    const auto connection = engine::make<Connection>(Connection::CHAT_SOCKET);
    connection->connect("127.0.0.1", server.port);
    while (!connection->isConnect()) connection->onBagTimer();
    return connection;
}

template <class Function>
double measureSeconds(Function&& function) {
    const auto start = std::chrono::steady_clock::now();
    function();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Measures both functions in turns, so that a busy machine slows both down.
void compare(benchmark::State& state, const std::function<void()>& connectionLoop,
             const std::function<void()>& plainSocketLoop) {
    double connectionSeconds = 0;
    double plainSocketSeconds = 0;
    for (auto _ : state)
        for (int turn = 0; turn < turnCount; ++turn) {
            plainSocketSeconds += measureSeconds(plainSocketLoop);
            connectionSeconds += measureSeconds(connectionLoop);
        }
    state.counters["ours_ns"] = connectionSeconds / packetCount * 1e9;
    state.counters["bare_ns"] = plainSocketSeconds / packetCount * 1e9;
    state.counters["ratio"] = connectionSeconds / plainSocketSeconds;
}

void sendMillionPackets(benchmark::State& state) {
    const LoopbackServer connectionServer(discardReceivedBytes);
    const LoopbackServer plainSocketServer(discardReceivedBytes);
    const auto connection = connectTo(connectionServer);
    const int plainSocket = connectSocket(plainSocketServer.port);
    const engine::Cipher cipher(engine::Cipher::Kind::des, "sample--", {.mode = engine::Cipher::Mode::cbc});

    const auto connectionLoop = [&] {
        for (int i = 0; i < packetCount / turnCount; ++i) connection->sendBytes(messageNumber, messageBody);
    };
    const auto plainSocketLoop = [&] {
        std::array<char, 64> bytes{};
        std::memcpy(bytes.data() + 24, messageBody.data(), messageBody.size());
        const std::size_t size = 24 + messageBody.size();
        for (std::int32_t i = 0; i < packetCount / turnCount; ++i) {
            std::memcpy(bytes.data() + 12, &i, sizeof(i));
            const std::string token = cipher.encrypt({bytes.data() + 8, 8});
            std::memcpy(bytes.data() + 8, token.data(), 8);
            const std::uint32_t checksum = engine::crc32({bytes.data() + 8, size - 8});
            std::memcpy(bytes.data() + 4, &checksum, sizeof(checksum));
            if (::send(plainSocket, bytes.data(), size, MSG_NOSIGNAL) < 0) std::abort();
        }
    };
    compare(state, connectionLoop, plainSocketLoop);
    connection->close();
    close(plainSocket);
}
BENCHMARK(sendMillionPackets)->Iterations(1)->Unit(benchmark::kMillisecond);

void receiveMillionPackets(benchmark::State& state) {
    // onBagTimer() handles several packets at once, so a measurement may use up a few more packets than it
    // needs. The server sends 1,000 extra packets, or the last measurement would wait forever.
    const auto serve = [](int clientSocket) { sendPackets(clientSocket, packetCount + 1000); };
    const LoopbackServer connectionServer(serve);
    const LoopbackServer plainSocketServer(serve);
    const auto connection = connectTo(connectionServer);
    const int plainSocket = connectSocket(plainSocketServer.port);
    int receivedPacketCount = 0;
    MsgUtil::addEventListener(std::to_string(messageNumber),
                              [&](const engine::Value&) { ++receivedPacketCount; });

    std::size_t connectionAllocations = 0;
    const auto connectionLoop = [&] {
        const std::size_t allocationsBefore = allocationCount;
        const int targetPacketCount = receivedPacketCount + packetCount / turnCount;
        while (receivedPacketCount < targetPacketCount) connection->onBagTimer();
        connectionAllocations += allocationCount - allocationsBefore;
    };
    std::string unparsedBytes;
    std::size_t parsedPacketCount = 0;
    std::int64_t sum = 0;
    const auto plainSocketLoop = [&] {
        static char bytes[1 << 20];
        for (const std::size_t targetPacketCount = parsedPacketCount + packetCount / turnCount;
             parsedPacketCount < targetPacketCount;) {
            std::size_t offset = 0;
            std::int32_t length = 0;
            while (parsedPacketCount < targetPacketCount && unparsedBytes.size() - offset >= 4) {
                std::memcpy(&length, unparsedBytes.data() + offset, sizeof(length));
                if (unparsedBytes.size() - offset - 4 < static_cast<std::size_t>(length)) break;
                sum += unparsedBytes[offset + 4];
                offset += 4 + static_cast<std::size_t>(length);
                ++parsedPacketCount;
            }
            unparsedBytes.erase(0, offset);
            if (parsedPacketCount < targetPacketCount)
                unparsedBytes.append(bytes,
                                     static_cast<std::size_t>(recv(plainSocket, bytes, sizeof(bytes), 0)));
        }
    };
    compare(state, connectionLoop, plainSocketLoop);
    benchmark::DoNotOptimize(sum);
    state.counters["allocations"] = static_cast<double>(connectionAllocations) / packetCount;
    connection->close();
    close(plainSocket);
}
BENCHMARK(receiveMillionPackets)->Iterations(1)->Unit(benchmark::kMillisecond);

void tickWithoutTraffic(benchmark::State& state) {
    const LoopbackServer server(discardReceivedBytes);
    const auto connection = connectTo(server);
    for (auto _ : state) connection->onBagTimer();
    connection->close();
}
BENCHMARK(tickWithoutTraffic);

}  // namespace
}  // namespace client
