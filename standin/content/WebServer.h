#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace standin {

/// What goes wrong now and then with real servers and connections.
enum class Fault {
    wrongBytes,    ///< the right length, but something else
    cutOff,        ///< half of the answer, then the connection ends
    stall,         ///< half of the answer, then nothing more on an open connection
    slow,          ///< the answer takes about a second
    ignoresRange,  ///< the whole file, whatever part was asked for
    portalPage,    ///< the page of a captive portal, with status 200
    unavailable,   ///< status 503
    missing,       ///< status 404
};

struct Request {
    std::string method;
    std::string path;  ///< without the query
    std::string query;
    std::string range;                        ///< as sent: "bytes=100-"
    std::map<std::string, std::string> form;  ///< of a URL-encoded body
};

struct Answer {
    int status = 200;
    std::string body = {};
};

/// A web server on this machine, for as long as it lives. It can be told to fail. Any thread may call.
class WebServer {
public:
    /// Port 0 takes a free one. `answer` runs on several threads at once.
    WebServer(int port, std::function<Answer(const Request&)> answer);
    ~WebServer();

    std::string host() const;  ///< "127.0.0.1:8091"

    /// The next `times` requests for this path fail in this way; an empty path stands for all.
    void fail(const std::string& path, Fault fault, int times = 1'000'000'000);
    void recover();

    /// All requests so far, in their order.
    std::vector<Request> requests() const;
    std::size_t count(const std::string& path) const;

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};

}  // namespace standin
