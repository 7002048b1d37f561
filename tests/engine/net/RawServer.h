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
class Listener {
public:
    explicit Listener(int backlog = 64) : handle(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof(address);
        EXPECT_EQ(bind(handle, reinterpret_cast<sockaddr*>(&address), length), 0);
        EXPECT_EQ(listen(handle, backlog), 0);
        getsockname(handle, reinterpret_cast<sockaddr*>(&address), &length);
        port = ntohs(address.sin_port);
    }
    ~Listener() { close(); }
    Listener(const Listener&) = delete;
    Listener& operator=(const Listener&) = delete;

    std::string address() const { return "http://127.0.0.1:" + std::to_string(port) + "/file"; }
    int acceptConnection() const { return accept(handle, nullptr, nullptr); }
    /// Wakes a thread that waits in acceptConnection().
    void shutDown() const { shutdown(handle, SHUT_RDWR); }
    void close() {
        if (handle >= 0) ::close(handle);
        handle = -1;
    }

    int port = 0;

private:
    int handle;
};

/// A web server that sends exactly the given answers, even if they are invalid HTTP. The first connection
/// gets the first answer and so on, and all further connections get the last one. After its answer, the
/// server closes the connection or just keeps it open.
class RawServer {
public:
    enum class Then { closeConnection, hold };

    explicit RawServer(std::vector<std::string> answers, Then then = Then::closeConnection)
        : answers(std::move(answers)), then(then), thread([this] { work(); }) {}
    ~RawServer() {
        listener.shutDown();
        thread.join();
        for (const int line : held) close(line);
    }

    std::string address() const { return listener.address(); }

    /// Waits for the request with this index, and returns its text.
    std::string request(size_t index) {
        std::unique_lock lock(mutex);
        changed.wait(lock, [&] { return requests.size() > index; });
        return requests[index];
    }

    /// Waits until the client has closed the connection with this index. Works only with Then::hold.
    void waitForDisconnect(size_t index) {
        request(index);
        std::unique_lock lock(mutex);
        const int line = held[index];
        lock.unlock();
        char ignored[256];
        while (recv(line, ignored, sizeof(ignored), 0) > 0) {
        }
    }

private:
    void work() {
        for (size_t count = 0;; ++count) {
            const int line = listener.acceptConnection();
            if (line < 0) return;
            std::string request;
            char piece[4096];
            while (request.find("\r\n\r\n") == std::string::npos) {
                const ssize_t length = recv(line, piece, sizeof(piece), 0);
                if (length <= 0) break;
                request.append(piece, static_cast<size_t>(length));
            }
            const std::string& answer = answers[std::min(count, answers.size() - 1)];
            send(line, answer.data(), answer.size(), MSG_NOSIGNAL);
            if (then == Then::closeConnection) close(line);

            const std::lock_guard lock(mutex);
            if (then == Then::hold) held.push_back(line);
            requests.push_back(request);
            changed.notify_all();
        }
    }

    const std::vector<std::string> answers;
    const Then then;
    Listener listener;
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<std::string> requests;
    std::vector<int> held;
    std::thread thread;
};

}  // namespace engine
