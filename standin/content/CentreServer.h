#pragma once

#include "standin/content/WebServer.h"

#include <mutex>
#include <string>
#include <vector>

namespace standin {

/// Answers what the client asks the centre server for on its way into the game: base configuration, login,
/// another recommended server, server states, the server list and notices. What isn't exactly as that server
/// wants it gets status 400 and a complaint. Any thread may call.
class CentreServer {
public:
    /// `gateway` is the game server that the list offers: "127.0.0.1:6010".
    explicit CentreServer(const std::string& gateway = "127.0.0.1:6010", int port = 0);

    /// "/single/login: the field \"uid\" is missing". A good client causes none.
    std::vector<std::string> complaints() const;
    /// The JSON texts of the forms, as they were deciphered.
    std::vector<std::string> forms() const;

    /// What it answers from now on.
    void serverList(const std::string& json);
    void baseConfig(const std::string& json);
    void notice(const std::string& text);

    WebServer& web() { return server; }

private:
    Answer answer(const Request& request);
    std::string content(const std::string& path, const std::string& function) const;

    mutable std::mutex mutex;  // guards what follows
    std::vector<std::string> complained;
    std::vector<std::string> received;
    std::string servers;
    std::string configuration = R"({"code":1,"msg":"","data":{}})";
    std::string bulletin = "\"\"";  // none
    WebServer server;               // last: it asks for the others
};

}  // namespace standin
