#pragma once

#include "standin/content/ServerList.h"
#include "standin/content/WebServer.h"

#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace standin {

/// A stand-in for the centre server. It answers requests about the login, the server list, notices, orders in
/// the shop, roles and the device. It also stands in for the text moderation, which allows every text without
/// the word "forbidden". A request that real servers wouldn't understand gets status 400, and clientErrors()
/// reports it. Any thread may call.
class CentreServer {
public:
    /// `gateway` is the address of the game servers in the list: "127.0.0.1:6010".
    explicit CentreServer(const std::string& gateway = "127.0.0.1:6010", int port = 0);

    /// The mistakes of clients, like "/single/login: the field \"uid\" is missing".
    std::vector<std::string> clientErrors() const;
    /// The decrypted form fields of all requests so far that had a valid token: a JSON text for each request.
    std::vector<std::string> receivedForms() const;

    /// Reads the server list and the notice from this file from now on, see ServerList.
    void readServersFrom(const std::string& serversFile, const std::string& playersFile = {});

    /// These functions set the answers from now on. An answer may be any text, even a damaged one.
    /// serverAnswer() sets the answer to all requests about servers, or with a `path` only the answer to that
    /// one: "/single/login", "/single/recom", "/single/state" or "/single/servers".
    void serverAnswer(const std::string& json, const std::string& path = {});
    void baseConfig(const std::string& json);
    void notice(const std::string& text);

    /// Answers each order with this error from now on.
    void refuseOrders(const std::string& reason);
    /// The key with which clients sign their requests to the text moderation. By default, it is the key in
    /// sample/settings.json.
    void moderationKey(const std::string& key);

    WebServer& webServer() { return server; }

private:
    Answer answer(const Request& request);
    Answer answerFormRequest(const Request& request);
    std::string answerBody(const std::string& path, const std::string& function, const std::string& formText);
    std::string createOrder(const std::string& formText);
    std::string charge(const Request& request);
    std::string moderateText(const std::map<std::string, std::string>& form) const;

    mutable std::mutex mutex;  // guards all members below, except `server`
    std::vector<std::string> recordedClientErrors;
    std::vector<std::string> recordedForms;
    ServerList serverList;
    // The answers by path, set by serverAnswer(). The path "" stands for all other paths.
    std::map<std::string, std::string> answersByPath;
    std::string baseConfigAnswer = R"({"code":1,"msg":"","data":{}})";
    std::string noticeAnswer;  // set by notice(); if empty, the notice in the server list's file is sent
    std::string orderError;
    std::string signingKey = std::string(32, '0');

    struct Order {
        std::string package;
        std::string server;
        bool isPaid = false;
    };
    std::vector<Order> orders;  // the first one has the number 1
    WebServer server;           // last, so that its threads end before the other members are destroyed
};

}  // namespace standin
