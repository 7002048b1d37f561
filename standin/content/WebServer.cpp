#include "standin/content/WebServer.h"

#include <httplib.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <thread>

namespace standin {
namespace {

constexpr const char* captivePortalPage =
    "<!DOCTYPE html>\n<html><head><title>Welcome</title></head>\n"
    "<body>Please accept, our terms, to use, this, network.</body></html>\n";

/// The first byte of a requested range. Only ranges up to the end of the file are supported, like
/// "bytes=100-", since clients request no others.
std::optional<std::size_t> rangeStart(const std::string& range) {
    constexpr std::string_view prefix = "bytes=";
    std::size_t start = 0;
    if (!range.starts_with(prefix)) return {};
    const char* end = range.data() + range.size();
    const auto parsed = std::from_chars(range.data() + prefix.size(), end, start);
    return parsed.ec == std::errc() && std::string_view(parsed.ptr, end) == "-" ? std::optional(start)
                                                                                : std::nullopt;
}

/// Closes all connections to this port. Otherwise httplib would wait some seconds for clients that keep their
/// connections open, and it has no function to close them.
void closeConnectionsTo(int port) {
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
        const int descriptor = std::stoi(entry.path().filename());
        sockaddr_in localAddress{};
        socklen_t length = sizeof(localAddress);
        if (getsockname(descriptor, reinterpret_cast<sockaddr*>(&localAddress), &length) == 0 &&
            localAddress.sin_family == AF_INET && ntohs(localAddress.sin_port) == port)
            shutdown(descriptor, SHUT_RDWR);
    }
}

}  // namespace

struct WebServer::Inside {
    struct Failure {
        std::string path;
        Fault fault;
        int times;
    };

    void handle(const httplib::Request& request, httplib::Response& response);
    std::optional<Fault> nextFault(const std::string& path);
    void send(std::string body, std::optional<Fault> fault, httplib::Response& response);

    std::function<Answer(const Request&)> answer;
    httplib::Server server;
    int port = 0;
    std::thread thread;

    std::mutex mutex;  // guards all members below
    std::condition_variable stateChanged;
    bool isStopping = false;
    std::vector<Failure> failures;
    std::vector<Request> requests;
};

std::optional<Fault> WebServer::Inside::nextFault(const std::string& path) {
    const std::lock_guard lock(mutex);
    for (Failure& failure : failures)
        if (failure.times > 0 && (failure.path.empty() || failure.path == path)) {
            --failure.times;
            return failure.fault;
        }
    return {};
}

void WebServer::Inside::handle(const httplib::Request& received, httplib::Response& response) {
    // httplib cuts every answer to the ranges in its request. So they are removed here, because some answers
    // should ignore the requested range.
    const_cast<httplib::Request&>(received).ranges.clear();

    Request request{received.method, received.path, {}, received.get_header_value("Range"), {}};
    if (const auto questionMark = received.target.find('?'); questionMark != std::string::npos)
        request.query = received.target.substr(questionMark + 1);
    if (received.method == "POST") request.form = {received.params.begin(), received.params.end()};
    {
        const std::lock_guard lock(mutex);
        requests.push_back(request);
    }

    const auto fault = nextFault(received.path);
    if (fault == Fault::unavailable || fault == Fault::missing) {
        response.status = fault == Fault::missing ? 404 : 503;
        return;
    }
    Answer fullAnswer = fault == Fault::captivePortalPage ? Answer{200, captivePortalPage} : answer(request);
    response.status = fullAnswer.status;
    const bool isPartial = fullAnswer.status == 200 && !request.range.empty() &&
                           fault != Fault::ignoresRange && fault != Fault::captivePortalPage;
    if (isPartial) {
        const auto start = rangeStart(request.range);
        const std::string size = std::to_string(fullAnswer.body.size());
        if (!start || *start >= fullAnswer.body.size()) {
            response.status = start ? 416 : 400;
            response.set_header("Content-Range", "bytes */" + size);
            return;
        }
        response.status = 206;
        response.set_header("Content-Range", "bytes " + std::to_string(*start) + "-" +
                                                 std::to_string(fullAnswer.body.size() - 1) + "/" + size);
        fullAnswer.body.erase(0, *start);
    }
    send(std::move(fullAnswer.body), fault, response);
}

void WebServer::Inside::send(std::string body, std::optional<Fault> fault, httplib::Response& response) {
    if (fault == Fault::wrongBytes)
        for (char& byte : body) byte = static_cast<char>(byte ^ 1);
    if (fault != Fault::cutOff && fault != Fault::stall && fault != Fault::slow) {
        response.set_content(std::move(body), "application/octet-stream");
        return;
    }
    const std::size_t size = body.size();
    const std::size_t end = fault == Fault::slow ? size : size / 2;
    const std::size_t chunkSize = fault == Fault::slow ? size / 20 + 1 : end;
    response.set_content_provider(
        size, "application/octet-stream",
        [this, body = std::move(body), fault, end, chunkSize](std::size_t offset, std::size_t,
                                                              httplib::DataSink& sink) {
            std::unique_lock lock(mutex);
            if (fault == Fault::slow)
                stateChanged.wait_for(lock, std::chrono::milliseconds(50), [this] { return isStopping; });
            if (fault == Fault::stall && offset >= end)
                stateChanged.wait(lock, [this] { return isStopping; });
            lock.unlock();
            if (offset >= end) return false;  // ends the connection
            return sink.write(body.data() + offset, std::min(chunkSize, end - offset));
        });
}

WebServer::WebServer(int port, std::function<Answer(const Request&)> answer)
    : inside(std::make_unique<Inside>()) {
    Inside& self = *inside;
    self.answer = std::move(answer);
    const auto handle = [&self](const httplib::Request& request, httplib::Response& response) {
        self.handle(request, response);
    };
    self.server.Get(".*", handle).Post(".*", handle);
    self.server.set_tcp_nodelay(true);
    self.server.set_keep_alive_max_count(1'000'000);
    // There are 32 threads, since each open connection keeps one of them busy.
    self.server.new_task_queue = [] { return new httplib::ThreadPool(32); };
    if (port == 0)
        self.port = self.server.bind_to_any_port("127.0.0.1");
    else if (self.server.bind_to_port("127.0.0.1", port))
        self.port = port;
    if (self.port <= 0) throw std::runtime_error("port " + std::to_string(port) + " can't be used");
    self.thread = std::thread([&self] { self.server.listen_after_bind(); });
    while (!self.server.is_running()) std::this_thread::yield();  // before that, stop() would have no effect
}

WebServer::~WebServer() {
    {
        const std::lock_guard lock(inside->mutex);
        inside->isStopping = true;
        inside->stateChanged.notify_all();
    }
    inside->server.stop();
    closeConnectionsTo(inside->port);
    inside->thread.join();
}

std::string WebServer::host() const {
    return "127.0.0.1:" + std::to_string(inside->port);
}

void WebServer::failRequests(const std::string& path, Fault fault, int times) {
    const std::lock_guard lock(inside->mutex);
    inside->failures.push_back({path, fault, times});
}

void WebServer::stopFailing() {
    const std::lock_guard lock(inside->mutex);
    inside->failures.clear();
}

std::vector<Request> WebServer::requests() const {
    const std::lock_guard lock(inside->mutex);
    return inside->requests;
}

std::size_t WebServer::requestCount(const std::string& path) const {
    const std::lock_guard lock(inside->mutex);
    return static_cast<std::size_t>(std::ranges::count(inside->requests, path, &Request::path));
}

}  // namespace standin
