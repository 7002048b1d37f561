#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace engine {

/// A listening socket on a free port of this machine.
class ListeningSocket {
public:
    explicit ListeningSocket(int backlog = 64) : socketDescriptor(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof(address);
        EXPECT_EQ(bind(socketDescriptor, reinterpret_cast<sockaddr*>(&address), length), 0);
        EXPECT_EQ(listen(socketDescriptor, backlog), 0);
        getsockname(socketDescriptor, reinterpret_cast<sockaddr*>(&address), &length);
        port = ntohs(address.sin_port);
    }
    ~ListeningSocket() { close(); }
    ListeningSocket(const ListeningSocket&) = delete;
    ListeningSocket& operator=(const ListeningSocket&) = delete;

    std::string address() const { return "http://127.0.0.1:" + std::to_string(port) + "/file"; }
    int acceptConnection() const { return accept(socketDescriptor, nullptr, nullptr); }
    /// Wakes a thread that waits in acceptConnection().
    void shutDown() const { shutdown(socketDescriptor, SHUT_RDWR); }
    void close() {
        if (socketDescriptor >= 0) ::close(socketDescriptor);
        socketDescriptor = -1;
    }

    int port = 0;

private:
    int socketDescriptor;
};

/// A web server that sends exactly the given responses, even if they are invalid HTTP. The first connection
/// gets the first response and so on, and all further connections get the last one. After its response, the
/// server closes the connection or just keeps it open.
class RawServer {
public:
    enum class AfterResponse { closeConnection, keepOpen };

    explicit RawServer(std::vector<std::string> responses,
                       AfterResponse afterResponse = AfterResponse::closeConnection)
        : responses(std::move(responses)),
          afterResponse(afterResponse),
          thread([this] { serveConnections(); }) {}
    ~RawServer() {
        listener.shutDown();
        thread.join();
        for (const int connection : openConnections) close(connection);
    }

    std::string address() const { return listener.address(); }

    /// Waits for the request with this index, and returns its text.
    std::string waitForRequest(size_t index) {
        std::unique_lock lock(mutex);
        requestReceived.wait(lock, [&] { return requests.size() > index; });
        return requests[index];
    }

    /// Waits until the client has closed the connection with this index. Works only with
    /// AfterResponse::keepOpen.
    void waitForDisconnect(size_t index) {
        waitForRequest(index);
        std::unique_lock lock(mutex);
        const int connection = openConnections[index];
        lock.unlock();
        char ignored[256];
        while (recv(connection, ignored, sizeof(ignored), 0) > 0) {
        }
    }

private:
    void serveConnections() {
        for (size_t connectionIndex = 0;; ++connectionIndex) {
            const int connection = listener.acceptConnection();
            if (connection < 0) return;
            std::string request;
            char piece[4096];
            while (request.find("\r\n\r\n") == std::string::npos) {
                const ssize_t length = recv(connection, piece, sizeof(piece), 0);
                if (length <= 0) break;
                request.append(piece, static_cast<size_t>(length));
            }
            const std::string& response = responses[std::min(connectionIndex, responses.size() - 1)];
            send(connection, response.data(), response.size(), MSG_NOSIGNAL);
            if (afterResponse == AfterResponse::closeConnection) close(connection);

            const std::lock_guard lock(mutex);
            if (afterResponse == AfterResponse::keepOpen) openConnections.push_back(connection);
            requests.push_back(request);
            requestReceived.notify_all();
        }
    }

    const std::vector<std::string> responses;
    const AfterResponse afterResponse;
    ListeningSocket listener;
    std::mutex mutex;
    std::condition_variable requestReceived;
    std::vector<std::string> requests;
    std::vector<int> openConnections;
    std::thread thread;
};

}  // namespace engine
