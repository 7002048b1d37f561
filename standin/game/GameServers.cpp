#include "standin/game/GameServers.h"

#include "game.pb.h"
#include "standin/game/Answers.h"
#include "standin/game/Fight.h"
#include "standin/game/People.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <fstream>
#include <map>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <system_error>
#include <thread>
#include <utility>

namespace standin {
namespace {

constexpr std::int32_t heartbeatMessageNumber = 10100005;
constexpr std::int32_t replyNumberOffset = 40'000'000;
constexpr std::int32_t firstPushMessageNumber = 80'000'000;
constexpr std::int32_t ignoredMessageNumber = 80999998;
constexpr std::int32_t nameTakenError = -1020;
// A Lua number would round this ID. So a client that wrongly converts IDs to Lua numbers requests a role that
// doesn't exist.
constexpr std::int64_t firstRoleId = 9'007'199'254'740'993;

int require(int result, const char* functionName) {
    if (result < 0) throw std::system_error(errno, std::generic_category(), functionName);
    return result;
}

/// A socket that listens on this machine only.
struct Listener {
    explicit Listener(int requestedPort)
        : handle(require(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), "socket")) {
        const int yes = 1;
        setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof(yes));
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<std::uint16_t>(requestedPort));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof(address);
        auto* const genericAddress = reinterpret_cast<sockaddr*>(&address);
        require(bind(handle, genericAddress, size), "bind");
        require(listen(handle, 16), "listen");
        require(getsockname(handle, genericAddress, &size), "getsockname");
        port = ntohs(address.sin_port);
    }
    ~Listener() { close(handle); }
    Listener(const Listener&) = delete;

    const int handle;
    int port = 0;
};

/// The connection of one client.
struct Connection {
    Connection(int handle, bool isToGateway, const ConnectionSettings& settings)
        : handle(handle), isToGateway(isToGateway), reader(settings) {}
    ~Connection() { closeSocket(); }
    Connection(const Connection&) = delete;

    void closeSocket() {
        if (handle >= 0) close(handle);
        handle = -1;
    }

    int handle;
    const bool isToGateway;
    RequestReader reader;
    std::string account;
    std::string server;  // the server that the player has chosen, like "s1"
    std::string outgoing;
    bool closesAfterSending = false;
    bool isInQueue = false;
    bool isInGame = false;
    bool isInTown = false;
};

struct OwnedRole {
    bool belongsTo(const Connection& connection) const {
        return account == connection.account && (server.empty() || server == connection.server);
    }

    std::string account;
    std::string server;  // the role's server, like "s1", or empty if the role is on every server
    protocol::ProtoGateRole role;
};

template <class Parsed>
Parsed parse(const std::string& body) {
    Parsed parsed;
    if (!parsed.ParseFromString(body)) throw std::runtime_error("a body that can't be decoded");
    if (!parsed.GetReflection()->GetUnknownFields(parsed).empty())
        throw std::runtime_error("a body with unknown fields");
    return parsed;
}

/// The login as one text. The game server looks for it among the logins that the gateway has allowed.
template <class Request>
std::string loginKey(const Request& request) {
    if (request.account().empty() || request.session().empty())
        throw std::runtime_error("a login without an account");
    return request.account() + '|' + request.tick() + '|' + request.session() + '|' + request.server_flag();
}

}  // namespace

struct GameServers::Inside {
    Inside(ConnectionSettings settings, int gatewayPort, int gamePort)
        : settings(std::move(settings)), gatewayListener(gatewayPort), gameListener(gamePort) {
        thread = std::thread([this] { run(); });
    }
    ~Inside() {
        {
            const std::lock_guard lock(mutex);
            isStopping = true;
        }
        wake();
        thread.join();
        close(wakeEvent);
    }

    void wake() const { eventfd_write(wakeEvent, 1); }
    void run();
    void accept(const Listener& listener);
    void readFrom(Connection& connection);
    void writeTo(Connection& connection) const;
    void answer(Connection& connection, const Message& request);
    void answerGatewayRequest(Connection& connection, const Message& request);
    void answerGameRequest(Connection& connection, const Message& request);
    void send(Connection& connection, std::int32_t number, std::int32_t error = 0,
              std::string_view body = {});
    void send(Connection& connection, std::int32_t number, const google::protobuf::Message& message) {
        send(connection, number, 0, message.SerializeAsString());
    }
    void updateLoginQueue(Connection& connection);
    void enterScene(Connection& connection, const Message& request);
    void updateTownspeople();
    protocol::ProtoGateRole& addRole(const std::string& account, const std::string& server,
                                     const std::string& name, int career, int level);
    bool isNameTaken(const std::string& name) const;
    std::string randomName(int sex);
    void createRole(Connection& connection, const protocol::Proto10100003& roleRequest);
    void sendRoleData(Connection& connection, const protocol::ProtoGateRole& role);

    const ConnectionSettings settings;
    const Listener gatewayListener;
    const Listener gameListener;
    const int wakeEvent = require(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK), "eventfd");
    std::thread thread;

    std::mutex mutex;  // guards all members below
    bool isStopping = false;
    std::vector<std::shared_ptr<Connection>> connections;
    ServerFaults faults;
    std::vector<std::string> allowedLogins;
    std::string playerFile;
    std::vector<OwnedRole> roles;
    std::int64_t nextRoleId = firstRoleId;
    std::size_t randomNameCount = 0;
    std::optional<People> people;
    std::optional<Message> fight;
    // The bodies of replies and pushes by message number, set by readAnswersFrom().
    std::map<std::int32_t, std::string> answers;
    std::chrono::steady_clock::time_point lastTownspeopleUpdate = std::chrono::steady_clock::now();
    std::vector<std::string> clientErrors;
    std::vector<Message> receivedRequests;
    int heartbeatCount = 0;
    int loginCount = 0;
};

void GameServers::Inside::run() {
    while (true) {
        std::vector<pollfd> pollEntries{
            {wakeEvent, POLLIN, 0}, {gatewayListener.handle, POLLIN, 0}, {gameListener.handle, POLLIN, 0}};
        std::vector<std::shared_ptr<Connection>> polledConnections;
        int timeoutMilliseconds = -1;  // poll() waits without a time limit
        {
            const std::lock_guard lock(mutex);
            if (isStopping) return;
            std::erase_if(connections, [](const auto& connection) { return connection->handle < 0; });
            polledConnections = connections;
            if (people) timeoutMilliseconds = 250;
            if (faults.queueLength > 0) timeoutMilliseconds = 1000;
            for (const auto& connection : polledConnections)
                pollEntries.push_back(
                    {connection->handle,
                     static_cast<short>(connection->outgoing.empty() ? POLLIN : POLLIN | POLLOUT), 0});
        }
        const int readyCount = poll(pollEntries.data(), pollEntries.size(), timeoutMilliseconds);
        const std::lock_guard lock(mutex);
        if (readyCount == 0 && faults.queueLength > 0) {
            --faults.queueLength;
            for (const auto& connection : connections) updateLoginQueue(*connection);
        }
        updateTownspeople();
        eventfd_t ignored;
        eventfd_read(wakeEvent, &ignored);
        if (pollEntries[1].revents != 0) accept(gatewayListener);
        if (pollEntries[2].revents != 0) accept(gameListener);
        for (std::size_t i = 0; i < polledConnections.size(); ++i) {
            Connection& connection = *polledConnections[i];
            // This connection may have been closed since poll(), and its handle may belong to another socket.
            if (connection.handle >= 0 && (pollEntries[i + 3].revents & ~POLLOUT) != 0) readFrom(connection);
            if (connection.handle >= 0 && !connection.outgoing.empty()) writeTo(connection);
        }
    }
}

void GameServers::Inside::accept(const Listener& listener) {
    const int handle = accept4(listener.handle, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (handle < 0) return;
    const int yes = 1;
    setsockopt(handle, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof(yes));
    connections.push_back(std::make_shared<Connection>(handle, &listener == &gatewayListener, settings));
}

void GameServers::Inside::readFrom(Connection& connection) {
    char bytes[65536];
    const ssize_t count = recv(connection.handle, bytes, sizeof(bytes), 0);
    if (count < 0 && errno == EAGAIN) return;
    if (count <= 0) return connection.closeSocket();
    try {
        connection.reader.add({bytes, static_cast<std::size_t>(count)});
        while (const auto request = connection.reader.next()) answer(connection, *request);
    } catch (const std::exception& error) {
        clientErrors.push_back((connection.isToGateway ? "gateway: " : "game server: ") +
                               std::string(error.what()));
        connection.closeSocket();
    }
}

void GameServers::Inside::writeTo(Connection& connection) const {
    const std::size_t size = faults.sendsSingleBytes ? 1 : connection.outgoing.size();
    const ssize_t count = ::send(connection.handle, connection.outgoing.data(), size, MSG_NOSIGNAL);
    if (count < 0 && errno != EAGAIN) return connection.closeSocket();
    if (count > 0) connection.outgoing.erase(0, static_cast<std::size_t>(count));
    if (connection.outgoing.empty() && connection.closesAfterSending && !faults.staysOpenAfterCut)
        connection.closeSocket();
}

void GameServers::Inside::send(Connection& connection, std::int32_t number, std::int32_t error,
                               std::string_view body) {
    if (connection.closesAfterSending) return;
    std::string bytes = encodeReply(number, error, body);
    for (int i = 0; i < faults.uselessPacketsPerAnswer; ++i)
        bytes += encodeReply(ignoredMessageNumber, 0, {});
    if (faults.answerBytesBeforeCut >= 0) {
        bytes.resize(std::min(bytes.size(), static_cast<std::size_t>(faults.answerBytesBeforeCut)));
        faults.answerBytesBeforeCut = -1;
        connection.closesAfterSending = true;
    }
    connection.outgoing += bytes;
}

void GameServers::Inside::answer(Connection& connection, const Message& request) {
    if (faults.closesAtFirstRequest) return connection.closeSocket();
    if (connection.isToGateway)
        answerGatewayRequest(connection, request);
    else
        answerGameRequest(connection, request);
}

void GameServers::Inside::answerGatewayRequest(Connection& connection, const Message& request) {
    if (request.number != 10100101) throw std::runtime_error("message " + std::to_string(request.number));
    const std::string login = loginKey(parse<protocol::Proto10100101>(request.body));
    if (faults.isSilent) return;
    if (faults.gatewayError != 0) return send(connection, 50100101, faults.gatewayError);
    allowedLogins.push_back(login);
    if (!playerFile.empty()) std::ofstream(playerFile, std::ios::app) << "login " << login << '\n';
    protocol::Proto50100101 gameServerAddress;
    gameServerAddress.set_domain("127.0.0.1");
    gameServerAddress.set_port(gameListener.port);
    send(connection, 50100101, gameServerAddress);
}

void GameServers::Inside::answerGameRequest(Connection& connection, const Message& request) {
    const std::int32_t number = request.number + replyNumberOffset;
    const bool isAboutLogin = request.number / 1000 == 10100;
    if (!isAboutLogin) receivedRequests.push_back(request);
    if (request.number == heartbeatMessageNumber) ++heartbeatCount;
    if (faults.isSilent) return;

    switch (request.number) {
        case 10100001: {
            const auto loginRequest = parse<protocol::Proto10100001>(request.body);
            if (std::ranges::find(allowedLogins, loginKey(loginRequest)) == allowedLogins.end())
                return send(connection, number, -1002);
            ++loginCount;
            if (faults.loginError != 0) return send(connection, number, faults.loginError);
            connection.account = loginRequest.account();
            connection.server = loginRequest.server_flag();
            connection.isInQueue = true;
            return updateLoginQueue(connection);
        }
        case 10100002: {
            protocol::Proto50100002 nameReply;
            nameReply.set_name(randomName(parse<protocol::Proto10100002>(request.body).sex()));
            return send(connection, number, nameReply);
        }
        case 10100003: return createRole(connection, parse<protocol::Proto10100003>(request.body));
        case 10100004: {
            const auto enterRequest = parse<protocol::Proto10100004>(request.body);
            if (faults.enterGameError != 0) return send(connection, number, faults.enterGameError);
            for (OwnedRole& ownedRole : roles)
                if (ownedRole.belongsTo(connection) && ownedRole.role.role_id() == enterRequest.role_id()) {
                    send(connection, number);
                    if (faults.sendsNoRoleData) return;
                    sendRoleData(connection, ownedRole.role);
                    return ownedRole.role.set_is_new(0);
                }
            return send(connection, number, -1010);
        }
        case 10102025:
            if (fight) return send(connection, fight->number, 0, fight->body);
            return send(connection, number, 0, request.body);
        case 10135001:
            if (people) return enterScene(connection, request);
            [[fallthrough]];
        default:
            if (const auto preparedAnswer = answers.find(number); preparedAnswer != answers.end())
                return send(connection, number, 0, preparedAnswer->second);
            return send(connection, number, 0, request.number == heartbeatMessageNumber ? "" : request.body);
    }
}

void GameServers::Inside::updateLoginQueue(Connection& connection) {
    if (!connection.isInQueue) return;
    if (faults.queueLength > 0) {
        protocol::Proto80100008 queuePosition;
        queuePosition.set_wait_time(faults.queueLength);
        return send(connection, 80100008, queuePosition);
    }
    connection.isInQueue = false;
    connection.isInGame = true;
    protocol::Proto50100001 roleList;
    for (const OwnedRole& ownedRole : roles)
        if (ownedRole.belongsTo(connection)) *roleList.add_role_list() = ownedRole.role;
    send(connection, 50100001, roleList);
}

void GameServers::Inside::enterScene(Connection& connection, const Message& request) {
    const auto sceneRequest = parse<protocol::Proto10135001>(request.body);
    connection.isInTown = sceneRequest.scene_id() == people->sceneId();
    if (!connection.isInTown)
        return send(connection, 50135001, 0, request.body);  // other scenes have no people
    for (const Message& message : people->arrivalMessages())
        send(connection, message.number, 0, message.body);
}

/// Lets the people in the town walk and talk, and reports it to all clients in the town.
void GameServers::Inside::updateTownspeople() {
    const auto now = std::chrono::steady_clock::now();
    const std::chrono::duration<double> elapsed = now - std::exchange(lastTownspeopleUpdate, now);
    if (!people) return;
    for (const Message& message : people->advanceTime(elapsed.count()))
        for (const auto& connection : connections)
            if (connection->isInTown && connection->handle >= 0)
                send(*connection, message.number, 0, message.body);
}

protocol::ProtoGateRole& GameServers::Inside::addRole(const std::string& account, const std::string& server,
                                                      const std::string& name, int career, int level) {
    protocol::ProtoGateRole& role = roles.emplace_back(OwnedRole{account, server, {}}).role;
    role.set_role_id(nextRoleId++);
    role.set_name(name);
    role.set_career(career);
    role.set_level(level);
    return role;
}

bool GameServers::Inside::isNameTaken(const std::string& name) const {
    return std::ranges::any_of(roles,
                               [&](const OwnedRole& ownedRole) { return ownedRole.role.name() == name; });
}

std::string GameServers::Inside::randomName(int sex) {
    static constexpr std::array men{"云长风", "Bruno", "石敢当", "陆行舟", "Falk", "顾南星", "Otto", "秦岳"};
    static constexpr std::array women{"苏暖", "Merle", "叶知秋", "江晚晴", "Noa", "白露", "Robin", "林栖"};
    const auto& names = sex == 1 ? men : women;
    while (true) {
        const std::size_t completedRounds = randomNameCount / names.size();
        std::string name = names[randomNameCount++ % names.size()];
        if (completedRounds > 0) name += std::to_string(completedRounds);
        if (!isNameTaken(name)) return name;
    }
}

void GameServers::Inside::createRole(Connection& connection, const protocol::Proto10100003& roleRequest) {
    if (roleRequest.name().empty() || roleRequest.name().find_first_of(" \\\n") != std::string::npos ||
        (roleRequest.career() != 1 && roleRequest.career() != 2))
        throw std::runtime_error("a role that nobody can choose");
    if (isNameTaken(roleRequest.name())) return send(connection, 50100003, nameTakenError);
    protocol::ProtoGateRole& role =
        addRole(connection.account, connection.server, roleRequest.name(), roleRequest.career(), 1);
    role.set_is_new(1);
    if (!playerFile.empty())
        std::ofstream(playerFile, std::ios::app) << "role " << roleRequest.name() << ' '
                                                 << roleRequest.career() << ' ' << connection.account << '\n';
    protocol::Proto50100003 createdRole;
    createdRole.set_role_id(role.role_id());
    createdRole.set_role_name(role.name());
    send(connection, 50100003, createdRole);
}

void GameServers::Inside::sendRoleData(Connection& connection, const protocol::ProtoGateRole& role) {
    protocol::Proto80101001 data;
    data.set_id(role.role_id());
    data.set_is_new(role.is_new());
    protocol::ProtoShowRole& shownRole = *data.mutable_show();
    shownRole.set_id(role.role_id());
    shownRole.set_name(role.name());
    shownRole.set_career(role.career());
    shownRole.set_level(role.level());
    shownRole.set_hero(role.career() == 1 ? 100701 : 100801);
    send(connection, 80101001, data);
    for (auto pushed = answers.lower_bound(firstPushMessageNumber); pushed != answers.end(); ++pushed)
        send(connection, pushed->first, 0, pushed->second);
}

GameServers::GameServers(ConnectionSettings settings, int gatewayPort, int gamePort)
    : inside(std::make_unique<Inside>(std::move(settings), gatewayPort, gamePort)) {
    const std::lock_guard lock(inside->mutex);
    inside->addRole("alma", "", "Alma", 1, 7);
}

GameServers::~GameServers() = default;

int GameServers::gatewayPort() const {
    return inside->gatewayListener.port;
}

int GameServers::gamePort() const {
    return inside->gameListener.port;
}

void GameServers::setFaults(const ServerFaults& faults) {
    const std::lock_guard lock(inside->mutex);
    inside->faults = faults;
    for (const auto& connection : inside->connections) inside->updateLoginQueue(*connection);
    inside->wake();
}

void GameServers::storePlayersIn(const std::string& file) {
    const std::lock_guard lock(inside->mutex);
    inside->playerFile = file;
    // For each account, the server of its last login, like "s1".
    std::map<std::string, std::string> lastServerByAccount;
    std::ifstream storedPlayers(file);
    for (std::string kind; storedPlayers >> kind;) {
        std::string name, restOfLine;
        int career = 0;
        if (kind == "role") storedPlayers >> name >> career;
        std::getline(storedPlayers >> std::ws, restOfLine);
        if (kind == "role") {
            inside->addRole(restOfLine, lastServerByAccount[restOfLine], name, career, 1);
        } else {
            lastServerByAccount[restOfLine.substr(0, restOfLine.find('|'))] =
                restOfLine.substr(restOfLine.rfind('|') + 1);
            inside->allowedLogins.push_back(restOfLine);
        }
    }
}

void GameServers::readTownspeopleFrom(const std::string& file) {
    People people(file);
    const std::lock_guard lock(inside->mutex);
    inside->people.emplace(std::move(people));
    inside->wake();
}

void GameServers::readFightFrom(const std::string& file) {
    const Message fight = readFight(file);
    const std::lock_guard lock(inside->mutex);
    inside->fight = fight;
}

void GameServers::readAnswersFrom(const std::string& file) {
    auto answers = readAnswers(file);
    const std::lock_guard lock(inside->mutex);
    inside->answers = std::move(answers);
}

void GameServers::giveRole(const std::string& account, const std::string& name, int career, int level) {
    const std::lock_guard lock(inside->mutex);
    inside->addRole(account, "", name, career, level);
}

void GameServers::removeRoles() {
    const std::lock_guard lock(inside->mutex);
    inside->roles.clear();
}

std::vector<std::string> GameServers::clientErrors() const {
    const std::lock_guard lock(inside->mutex);
    return inside->clientErrors;
}

std::vector<Message> GameServers::receivedRequests() const {
    const std::lock_guard lock(inside->mutex);
    return inside->receivedRequests;
}

int GameServers::heartbeatCount() const {
    const std::lock_guard lock(inside->mutex);
    return inside->heartbeatCount;
}

int GameServers::loginCount() const {
    const std::lock_guard lock(inside->mutex);
    return inside->loginCount;
}

void GameServers::push(std::int32_t number, const std::string& body, int error, int times) {
    std::string bytes;
    for (int i = 0; i < times; ++i) bytes += encodeReply(number, error, body);
    pushBytes(bytes);
}

void GameServers::pushBytes(const std::string& bytes) {
    const std::lock_guard lock(inside->mutex);
    for (const auto& connection : inside->connections)
        if (connection->isInGame) connection->outgoing += bytes;
    inside->wake();
}

void GameServers::closeConnections(End end) {
    const std::lock_guard lock(inside->mutex);
    for (const auto& connection : inside->connections) {
        if (connection->isToGateway || connection->handle < 0) continue;
        // connect() with AF_UNSPEC resets the connection, and shutdown() ends it normally. close() alone
        // would do neither while the thread waits for this connection in poll().
        const sockaddr unspecifiedAddress{AF_UNSPEC, {}};
        if (end == End::reset)
            connect(connection->handle, &unspecifiedAddress, sizeof(unspecifiedAddress));
        else
            shutdown(connection->handle, SHUT_RDWR);
        connection->closeSocket();
    }
    inside->wake();
}

}  // namespace standin
