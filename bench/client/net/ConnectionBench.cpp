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

thread_local std::size_t allocations = 0;

}  // namespace

// Not inlined, or the compiler would warn that new and free() don't match.
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++allocations;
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

constexpr int packets = 1'000'000;
constexpr int turns = 5;
constexpr std::int32_t number = 10105001;
const std::string body = "twenty bytes of body";

/// Accepts one client and runs `serve` with it on a thread.
class Server {
public:
    explicit Server(std::function<void(int)> serve) : listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof(address);
        auto* const general = reinterpret_cast<sockaddr*>(&address);
        if (bind(listener, general, size) != 0 || listen(listener, 1) != 0) std::abort();
        getsockname(listener, general, &size);
        port = ntohs(address.sin_port);
        thread = std::thread([this, serve] {
            const int line = accept(listener, nullptr, nullptr);
            serve(line);
            close(line);
        });
    }
    ~Server() {
        thread.join();
        close(listener);
    }

    int port = 0;

private:
    int listener;
    std::thread thread;
};

void discardReceivedBytes(int line) {
    static char bytes[1 << 20];
    while (recv(line, bytes, sizeof(bytes), 0) > 0) {
    }
}

std::string frame() {
    std::string bytes;
    engine::appendNumber(bytes, static_cast<std::int32_t>(body.size() + 8));
    engine::appendNumber(bytes, number);
    engine::appendNumber(bytes, std::int32_t{0});
    return bytes + body;
}

void sendPackets(int line, int count) {
    std::string batch;
    for (int i = 0; i < 1000; ++i) batch += frame();
    for (int sent = 0; sent < count; sent += 1000)
        for (std::string_view rest = batch; !rest.empty();)
            rest.remove_prefix(
                static_cast<std::size_t>(::send(line, rest.data(), rest.size(), MSG_NOSIGNAL)));
}

int connectSocket(int port) {
    const int line = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    if (connect(line, reinterpret_cast<sockaddr*>(&address), sizeof(address)) != 0) std::abort();
    return line;
}

std::shared_ptr<Connection> connectTo(const Server& server) {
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
double seconds(Function&& function) {
    const auto start = std::chrono::steady_clock::now();
    function();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Measures both functions in turns, so that a busy machine slows both down.
void compare(benchmark::State& state, const std::function<void()>& connectionLoop,
             const std::function<void()>& bare) {
    double connectionSeconds = 0;
    double plainSocketSeconds = 0;
    for (auto _ : state)
        for (int turn = 0; turn < turns; ++turn) {
            plainSocketSeconds += seconds(bare);
            connectionSeconds += seconds(connectionLoop);
        }
    state.counters["ours_ns"] = connectionSeconds / packets * 1e9;
    state.counters["bare_ns"] = plainSocketSeconds / packets * 1e9;
    state.counters["ratio"] = connectionSeconds / plainSocketSeconds;
}

void sendMillionPackets(benchmark::State& state) {
    const Server connectionServer(discardReceivedBytes);
    const Server plainSocketServer(discardReceivedBytes);
    const auto connection = connectTo(connectionServer);
    const int line = connectSocket(plainSocketServer.port);
    const engine::Cipher cipher(engine::Cipher::Kind::des, "sample--", {.mode = engine::Cipher::Mode::cbc});

    const auto connectionLoop = [&] {
        for (int i = 0; i < packets / turns; ++i) connection->sendBytes(number, body);
    };
    const auto bare = [&] {
        std::array<char, 64> bytes{};
        std::memcpy(bytes.data() + 24, body.data(), body.size());
        const std::size_t size = 24 + body.size();
        for (std::int32_t i = 0; i < packets / turns; ++i) {
            std::memcpy(bytes.data() + 12, &i, sizeof(i));
            const std::string token = cipher.encrypt({bytes.data() + 8, 8});
            std::memcpy(bytes.data() + 8, token.data(), 8);
            const std::uint32_t checksum = engine::crc32({bytes.data() + 8, size - 8});
            std::memcpy(bytes.data() + 4, &checksum, sizeof(checksum));
            if (::send(line, bytes.data(), size, MSG_NOSIGNAL) < 0) std::abort();
        }
    };
    compare(state, connectionLoop, bare);
    connection->close();
    close(line);
}
BENCHMARK(sendMillionPackets)->Iterations(1)->Unit(benchmark::kMillisecond);

void receiveMillionPackets(benchmark::State& state) {
    // onBagTimer() handles several packets at once, so a measurement may use up a few more packets than it
    // needs. The server sends 1,000 extra packets, or the last measurement would wait forever.
    const auto serve = [](int line) { sendPackets(line, packets + 1000); };
    const Server connectionServer(serve);
    const Server plainSocketServer(serve);
    const auto connection = connectTo(connectionServer);
    const int line = connectSocket(plainSocketServer.port);
    int heard = 0;
    MsgUtil::addEventListener(std::to_string(number), [&](const engine::Value&) { ++heard; });

    std::size_t allocated = 0;
    const auto connectionLoop = [&] {
        const std::size_t before = allocations;
        const int end = heard + packets / turns;
        while (heard < end) connection->onBagTimer();
        allocated += allocations - before;
    };
    std::string waiting;
    std::size_t seen = 0;
    std::int64_t sum = 0;
    const auto bare = [&] {
        static char bytes[1 << 20];
        for (const std::size_t end = seen + packets / turns; seen < end;) {
            std::size_t at = 0;
            std::int32_t length = 0;
            while (seen < end && waiting.size() - at >= 4) {
                std::memcpy(&length, waiting.data() + at, sizeof(length));
                if (waiting.size() - at - 4 < static_cast<std::size_t>(length)) break;
                sum += waiting[at + 4];
                at += 4 + static_cast<std::size_t>(length);
                ++seen;
            }
            waiting.erase(0, at);
            if (seen < end)
                waiting.append(bytes, static_cast<std::size_t>(recv(line, bytes, sizeof(bytes), 0)));
        }
    };
    compare(state, connectionLoop, bare);
    benchmark::DoNotOptimize(sum);
    state.counters["allocations"] = static_cast<double>(allocated) / packets;
    connection->close();
    close(line);
}
BENCHMARK(receiveMillionPackets)->Iterations(1)->Unit(benchmark::kMillisecond);

void tickWithoutTraffic(benchmark::State& state) {
    const Server server(discardReceivedBytes);
    const auto connection = connectTo(server);
    for (auto _ : state) connection->onBagTimer();
    connection->close();
}
BENCHMARK(tickWithoutTraffic);

}  // namespace
}  // namespace client
