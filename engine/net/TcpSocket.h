#pragma once

#include "engine/core/Error.h"
#include "engine/net/Network.h"

#include <chrono>
#include <cstddef>
#include <optional>
#include <span>
#include <string_view>

namespace engine {

/// A socket operation has failed; `kind` tells why.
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

/// A TCP connection to a server. Failures throw a SocketError, and writing to a broken connection raises no
/// SIGPIPE. One thread at a time.
class TcpSocket {
public:
    explicit TcpSocket(IpAddress::Family family);
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;

    /// Lets a new socket take a local port that an old connection still holds.
    void reuseAddress(bool reuse);

    /// Returns at once; waitForConnect() tells the result. May be called again after a failure.
    void beginConnect(const IpAddress& address, int port);
    /// False if there is no connection yet when the time is over. Throws if connecting has failed.
    bool waitForConnect(std::chrono::milliseconds limit);

    /// The state after the last operation. A broken connection is noticed by a later write(), or by read()
    /// once it has returned everything that had arrived. If the other side has vanished without closing the
    /// connection, read() notices that within a minute, or later if something was written meanwhile.
    bool isConnected() const { return state == State::connected; }

    /// Number of bytes that have arrived and weren't read yet.
    std::size_t bytesWaiting() const;
    /// Reads what has arrived, up to the size of `into`, and returns the number of bytes: none if nothing has
    /// arrived yet, 0 if the other side has closed the connection.
    std::optional<std::size_t> read(std::span<char> into);
    /// Returns when the system has taken all of it.
    void write(std::string_view bytes);

    /// Tells the other side that nothing more is sent or read.
    void shutDown();
    void close();

    /// write() fails if the other side takes nothing for so long, or it could block the game for ever.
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
