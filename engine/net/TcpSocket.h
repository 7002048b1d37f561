#pragma once

#include "engine/core/Error.h"
#include "engine/net/Network.h"

#include <chrono>
#include <cstddef>
#include <optional>
#include <span>
#include <string_view>

namespace engine {

/// Tells apart why a socket operation failed.
class SocketError : public Error {
public:
    enum class Kind {
        network,   ///< the network or the other side
        closed,    ///< close() was called before
        argument,  ///< an address or a port that makes no sense
        refused,   ///< this machine forbids it
        state      ///< not now: not connected, or connected already
    };

    SocketError(Kind kind, const std::string& message) : Error(message), kind(kind) {}

    const Kind kind;
};

/// A TCP connection to a server. Failures throw a SocketError and never end the process.
/// One thread at a time.
class TcpSocket {
public:
    explicit TcpSocket(IpAddress::Family family);
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;

    /// Lets a new socket take a local port that an old connection still holds.
    void reuseAddress(bool reuse);

    /// Returns at once; the answer comes with waitForConnect(). After a failure one may begin again.
    void beginConnect(const IpAddress& address, int port);
    /// False when the time is over. A refusal throws.
    bool waitForConnect(std::chrono::milliseconds limit);

    /// As of the last operation: a broken line shows at the next write, or when everything that came is read.
    /// One that has broken without a word does so within a minute, unless it was written to since.
    bool isConnected() const { return state == State::connected; }

    /// Bytes that read() would give without waiting.
    std::size_t bytesWaiting() const;
    /// What is there, up to the size of `into`: none when there is nothing yet, 0 when the other side has
    /// closed.
    std::optional<std::size_t> read(std::span<char> into);
    /// Returns when the system has taken all of it.
    void write(std::string_view bytes);

    /// Tells the other side that nothing more is sent or read.
    void shutDown();
    void close();

    /// Somebody who stops reading fails the write after this time, instead of holding the game for ever.
    std::chrono::milliseconds writeLimit{8000};

private:
    enum class State { fresh, connecting, connected, broken };

    void open();
    void requireOpen() const;
    [[noreturn]] void fail(const char* what);

    const IpAddress::Family family;
    int handle = -1;
    State state = State::fresh;
    bool reusesAddress = false;
};

}  // namespace engine
