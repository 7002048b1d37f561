#pragma once

#include "standin/content/ServerList.h"
#include "standin/content/WebServer.h"

#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace standin {

/// Answers what the client asks the centre server for: on its way into the game the base configuration,
/// login, another recommended server, server states, the server list and notices; later orders, the time at
/// which a role was made, and reports about the device. It plays the text moderation, too, which allows
/// everything but "forbidden". What isn't exactly as such a server wants it gets status 400 and a complaint.
/// Any thread may call.
class CentreServer {
public:
    /// `gateway` is where the servers of its list lead: "127.0.0.1:6010".
    explicit CentreServer(const std::string& gateway = "127.0.0.1:6010", int port = 0);

    /// "/single/login: the field \"uid\" is missing". A good client causes none.
    std::vector<std::string> complaints() const;
    /// The JSON texts of the forms, as they were deciphered.
    std::vector<std::string> forms() const;

    /// Its servers and its notice stand in this file from now on, see ServerList.
    void serversFrom(const std::string& file, const std::string& players = {});

    /// What it answers from now on; anything at all will do. A list counts for all questions about servers,
    /// unless one has a list of its own: "/single/login", "/single/recom", "/single/state",
    /// "/single/servers".
    void serverList(const std::string& json, const std::string& path = {});
    void baseConfig(const std::string& json);
    void notice(const std::string& text);

    /// There are none from now on, and this is why.
    void refuseOrders(const std::string& reason);
    /// Signs what goes to the moderation. Unless told otherwise that of sample/settings.json.
    void moderationKey(const std::string& key);

    WebServer& web() { return server; }

private:
    Answer answer(const Request& request);
    Answer answerForm(const Request& request);
    std::string content(const std::string& path, const std::string& function, const std::string& form);
    std::string takeOrder(const std::string& form);
    std::string charge(const Request& request);
    std::string moderate(const std::map<std::string, std::string>& form) const;

    mutable std::mutex mutex;  // guards what follows
    std::vector<std::string> complained;
    std::vector<std::string> received;
    ServerList servers;
    std::map<std::string, std::string> answers;  // in place of those, by path; "" is any
    std::string configuration = R"({"code":1,"msg":"","data":{}})";
    std::string bulletin;  // in place of the file's
    std::string orderRefusal;
    std::string signingKey = std::string(32, '0');

    struct Order {
        std::string package;
        std::string server;
        bool isPaid = false;
    };
    std::vector<Order> orders;  // the first is order 1
    WebServer server;           // last: it asks for the others
};

}  // namespace standin
