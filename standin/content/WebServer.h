#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace standin {

/// Faults that real servers and connections have now and then.
enum class Fault {
    wrongBytes,         ///< the answer has the right length, but other bytes
    cutOff,             ///< half of the answer, then the connection ends
    stall,              ///< half of the answer, then nothing more on an open connection
    slow,               ///< the answer takes about a second
    ignoresRange,       ///< the whole file, even if only a part was requested
    captivePortalPage,  ///< the page of a captive portal, with status 200
    unavailable,        ///< status 503
    missing,            ///< status 404
};

struct Request {
    std::string method;
    std::string path;  ///< without the query
    std::string query;
    std::string range;                        ///< the header as it was sent, like "bytes=100-"
    std::map<std::string, std::string> form;  ///< the fields of a URL-encoded body
};

struct Answer {
    int status = 200;
    std::string body = {};
};

/// A web server on this machine, which runs as long as this object exists. Any thread may call.
class WebServer {
public:
    /// With port 0, the server uses any free port. `answer` runs on several threads at once.
    WebServer(int port, std::function<Answer(const Request&)> answer);
    ~WebServer();

    std::string host() const;  ///< "127.0.0.1:8091"

    /// The next `times` requests for this path fail in this way. An empty path means all paths.
    void failRequests(const std::string& path, Fault fault, int times = 1'000'000'000);
    void stopFailing();

    /// All requests so far, the oldest first.
    std::vector<Request> requests() const;
    std::size_t requestCount(const std::string& path) const;

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};

}  // namespace standin
