#pragma once

#include "standin/content/ServerList.h"
#include "standin/content/WebServer.h"

#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace standin {

/// Plays the centre server. On its way into the game, the client asks it for the base configuration, login,
/// another recommended server, server states, the server list and notices; later for orders and the time at
/// which a role was made, and it sends reports about the device. The text moderation is played here, too: it
/// allows everything but "forbidden". A request that real servers wouldn't understand gets status 400 and
/// causes a complaint. Any thread may call.
class CentreServer {
public:
    /// `gateway` is the address of the game servers in the list: "127.0.0.1:6010".
    explicit CentreServer(const std::string& gateway = "127.0.0.1:6010", int port = 0);

    /// "/single/login: the field \"uid\" is missing". A good client causes none.
    std::vector<std::string> complaints() const;
    /// The JSON texts of the forms, as they were deciphered.
    std::vector<std::string> forms() const;

    /// Takes the server list and the notice from this file from now on, see ServerList.
    void serversFrom(const std::string& file, const std::string& players = {});

    /// These set the answers from now on, which may be any text. A server list answers every request about
    /// servers, or with a `path` only that one: "/single/login", "/single/recom", "/single/state" or
    /// "/single/servers".
    void serverList(const std::string& json, const std::string& path = {});
    void baseConfig(const std::string& json);
    void notice(const std::string& text);

    /// Answers each order with this error from now on.
    void refuseOrders(const std::string& reason);
    /// The key with which clients sign requests to the text moderation. At first it is that of
    /// sample/settings.json.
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
    std::map<std::string, std::string> answers;  // of serverList(), by path; "" is for all other paths
    std::string configuration = R"({"code":1,"msg":"","data":{}})";
    std::string bulletin;  // of notice(); if empty, the file's notice is sent
    std::string orderRefusal;
    std::string signingKey = std::string(32, '0');

    struct Order {
        std::string package;
        std::string server;
        bool isPaid = false;
    };
    std::vector<Order> orders;  // the first is order 1
    WebServer server;           // last, because its threads use the other members
};

}  // namespace standin
