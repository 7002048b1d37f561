#include "engine/net/TcpSocket.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <memory>
#include <string>
#include <utility>

namespace engine {
namespace {

using Kind = SocketError::Kind;

Kind errorKind(int error) {
    switch (error) {
        case EACCES:
        case EPERM: return Kind::refused;
        case EISCONN:
        case ENOTCONN: return Kind::wrongState;
        case EINVAL:
        case EAFNOSUPPORT: return Kind::invalidArgument;
        default: return Kind::network;
    }
}

[[noreturn]] void throwSocketError(const char* message, int error) {
    throw SocketError(errorKind(error), std::string(message) + ": " + std::strerror(error));
}

/// Waits until the socket is ready for one of the events. Returns false if it isn't within the timeout.
bool waitUntilReady(int handle, short events, std::chrono::milliseconds timeout) {
    const auto deadline = std::chrono::steady_clock::now() + timeout;
    while (true) {
        const auto remainingMilliseconds =
            std::chrono::ceil<std::chrono::milliseconds>(deadline - std::chrono::steady_clock::now()).count();
        pollfd pollRequest{handle, events, 0};
        const int readyCount =
            poll(&pollRequest, 1, static_cast<int>(std::max<std::int64_t>(remainingMilliseconds, 0)));
        if (readyCount >= 0) return readyCount > 0;
        if (errno != EINTR) throwSocketError("can't wait for the connection", errno);
    }
}

/// Makes the system check whether the other side is still there. A connection that the network has dropped,
/// like that of a phone that slept, would otherwise seem open for ever to a client that only reads.
void enableKeepAlive(int handle) {
    const auto setOption = [handle](int level, int option, int value) {
        setsockopt(handle, level, option, &value, sizeof(value));
    };
    setOption(SOL_SOCKET, SO_KEEPALIVE, 1);
    setOption(IPPROTO_TCP, TCP_KEEPIDLE, 30);  // seconds
    setOption(IPPROTO_TCP, TCP_KEEPINTVL, 10);
    setOption(IPPROTO_TCP, TCP_KEEPCNT, 3);
}

}  // namespace

TcpSocket::TcpSocket(IpAddress::Family family) : family(family) {
    open();
}

TcpSocket::~TcpSocket() {
    close();
}

void TcpSocket::open() {
    const int domain = family == IpAddress::Family::ipv4 ? AF_INET : AF_INET6;
    const int newHandle = socket(domain, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (newHandle < 0) throwSocketError("can't make a socket", errno);
    close();
    handle = newHandle;
    reuseAddress(reusesAddress);
    enableKeepAlive(handle);
}

void TcpSocket::throwIfClosed() const {
    if (handle < 0) throw SocketError(Kind::closed, "the socket is closed");
}

void TcpSocket::fail(const char* message) {
    const int error = errno;
    state = State::broken;
    throwSocketError(message, error);
}

void TcpSocket::reuseAddress(bool shouldReuse) {
    throwIfClosed();
    reusesAddress = shouldReuse;
    const int value = shouldReuse;
    if (setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &value, sizeof(value)) != 0)
        throwSocketError("can't set the reuse of addresses", errno);
}

void TcpSocket::beginConnect(const IpAddress& address, int port) {
    throwIfClosed();
    if (state == State::connected) throw SocketError(Kind::wrongState, "the socket is connected already");

    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
    addrinfo* addressInfo = nullptr;
    if (port < 1 || port > 65535 ||
        getaddrinfo(address.text.c_str(), std::to_string(port).c_str(), &hints, &addressInfo) != 0)
        throw SocketError(Kind::invalidArgument,
                          "no address to connect to: " + address.text + " " + std::to_string(port));
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> addressInfoOwner(addressInfo, &freeaddrinfo);

    if (state != State::unused) open();  // a socket can try to connect only once
    state = State::connecting;
    if (connect(handle, addressInfo->ai_addr, addressInfo->ai_addrlen) != 0 && errno != EINPROGRESS)
        fail("can't connect");
}

bool TcpSocket::waitForConnect(std::chrono::milliseconds timeout) {
    throwIfClosed();
    if (state == State::connected) return true;
    if (state != State::connecting) throw SocketError(Kind::wrongState, "no connection was begun");
    if (!waitUntilReady(handle, POLLOUT, timeout)) return false;
    int error = 0;
    socklen_t length = sizeof(error);
    getsockopt(handle, SOL_SOCKET, SO_ERROR, &error, &length);
    errno = error;
    if (error != 0) fail("can't connect");
    state = State::connected;
    return true;
}

std::size_t TcpSocket::unreadByteCount() const {
    throwIfClosed();
    int count = 0;
    if (ioctl(handle, FIONREAD, &count) != 0) throwSocketError("can't ask for waiting bytes", errno);
    return static_cast<std::size_t>(count);
}

std::optional<std::size_t> TcpSocket::read(std::span<char> buffer) {
    throwIfClosed();
    const ssize_t count = recv(handle, buffer.data(), buffer.size(), 0);
    if (count > 0) return static_cast<std::size_t>(count);
    if (count < 0) {
        if (errno == EAGAIN || errno == EINTR) return std::nullopt;
        fail("can't read");
    }
    if (!buffer.empty()) state = State::broken;
    return 0;
}

void TcpSocket::write(std::string_view bytes) {
    throwIfClosed();
    while (!bytes.empty()) {
        const ssize_t count = send(handle, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (count >= 0) {
            bytes.remove_prefix(static_cast<std::size_t>(count));
        } else if (errno == EAGAIN) {
            if (waitUntilReady(handle, POLLOUT, writeTimeout)) continue;
            errno = ETIMEDOUT;
            fail("can't write");
        } else if (errno != EINTR) {
            fail("can't write");
        }
    }
}

void TcpSocket::shutDown() {
    throwIfClosed();
    const bool wasConnected = std::exchange(state, State::broken) == State::connected;
    if (shutdown(handle, SHUT_RDWR) == 0) return;
    // If the other side has reset the connection, there is nothing left to shut down.
    if (!wasConnected || errno != ENOTCONN) throwSocketError("can't shut the connection down", errno);
}

void TcpSocket::close() {
    if (handle >= 0) ::close(std::exchange(handle, -1));
    state = State::unused;
}

}  // namespace engine
