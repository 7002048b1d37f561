#pragma once

#include "engine/core/Error.h"
#include "engine/net/Network.h"

#include <chrono>
#include <cstddef>
#include <optional>
#include <span>
#include <string_view>

namespace engine {

/// Thrown if a socket operation fails; `kind` says why.
class SocketError : public Error {
public:
    enum class Kind {
        network,          ///< the network or the other side has failed
        closed,           ///< close() was called before
        invalidArgument,  ///< the address or the port is invalid
        refused,          ///< the system doesn't allow the operation
        wrongState        ///< the socket isn't connected yet, or is connected already
    };

    SocketError(Kind kind, const std::string& message) : Error(message), kind(kind) {}

    const Kind kind;
};

/// A TCP connection to a server. Failures throw a SocketError, and writing to a broken connection raises no
/// SIGPIPE. Only one thread at a time may use a socket.
class TcpSocket {
public:
    explicit TcpSocket(IpAddress::Family family);
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;

    /// Lets a new socket take a local port that an old connection still uses.
    void reuseAddress(bool shouldReuse);

    /// Returns at once; waitForConnect() waits for the result. May be called again after a failure.
    void beginConnect(const IpAddress& address, int port);
    /// Returns false if there is no connection yet after the timeout. Throws if connecting has failed.
    bool waitForConnect(std::chrono::milliseconds timeout);

    /// The state after the last operation. If the connection breaks, this changes only after a later write(),
    /// or after read() has returned everything that had arrived. If the other side vanishes without closing
    /// the connection, read() fails after about a minute, or later if something was written meanwhile.
    bool isConnected() const { return state == State::connected; }

    std::size_t unreadByteCount() const;
    /// Reads bytes that have arrived, at most the size of `buffer`, and returns their number. Returns no
    /// value if nothing has arrived yet, and 0 if the other side has closed the connection.
    std::optional<std::size_t> read(std::span<char> buffer);
    /// Returns when the system has taken all bytes.
    void write(std::string_view bytes);

    /// Tells the other side that this side won't send or read any more.
    void shutDown();
    void close();

    /// write() fails if the other side accepts no bytes for this long. Otherwise it could block for ever.
    std::chrono::milliseconds writeTimeout{8000};

private:
    enum class State { unused, connecting, connected, broken };

    void open();
    void throwIfClosed() const;
    [[noreturn]] void fail(const char* message);

    const IpAddress::Family family;
    int handle = -1;
    State state = State::unused;
    bool reusesAddress = false;
};

}  // namespace engine
