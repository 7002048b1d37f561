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

constexpr std::int32_t heartbeat = 10100005;
constexpr std::int32_t replyNumberOffset = 40'000'000;
constexpr std::int32_t firstPushMessageNumber = 80'000'000;
constexpr std::int32_t ignoredMessageNumber = 80999998;
constexpr std::int32_t nameTakenError = -1020;
// A Lua number would round this ID. So a client that wrongly converts IDs to Lua numbers requests a role that
// doesn't exist.
constexpr std::int64_t firstRoleId = 9'007'199'254'740'993;

int require(int result, const char* what) {
    if (result < 0) throw std::system_error(errno, std::generic_category(), what);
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
        auto* const general = reinterpret_cast<sockaddr*>(&address);
        require(bind(handle, general, size), "bind");
        require(listen(handle, 16), "listen");
        require(getsockname(handle, general, &size), "getsockname");
        port = ntohs(address.sin_port);
    }
    ~Listener() { close(handle); }
    Listener(const Listener&) = delete;

    const int handle;
    int port = 0;
};

/// The connection of one client.
struct Line {
    Line(int handle, bool isToGateway, const ConnectionSettings& settings)
        : handle(handle), isToGateway(isToGateway), reader(settings) {}
    ~Line() { closeSocket(); }
    Line(const Line&) = delete;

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
    bool belongsTo(const Line& line) const {
        return account == line.account && (server.empty() || server == line.server);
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
        : settings(std::move(settings)), gateway(gatewayPort), game(gamePort) {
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
    void readFrom(Line& line);
    void writeTo(Line& line) const;
    void answer(Line& line, const Message& request);
    void answerGatewayRequest(Line& line, const Message& request);
    void answerGameRequest(Line& line, const Message& request);
    void send(Line& line, std::int32_t number, std::int32_t error = 0, std::string_view body = {});
    void send(Line& line, std::int32_t number, const google::protobuf::Message& message) {
        send(line, number, 0, message.SerializeAsString());
    }
    void updateLoginQueue(Line& line);
    void enterScene(Line& line, const Message& request);
    void updateTownspeople();
    protocol::ProtoGateRole& addRole(const std::string& account, const std::string& server,
                                     const std::string& name, int career, int level);
    bool isNameTaken(const std::string& name) const;
    std::string randomName(int sex);
    void createRole(Line& line, const protocol::Proto10100003& wish);
    void sendRoleData(Line& line, const protocol::ProtoGateRole& role);

    const ConnectionSettings settings;
    const Listener gateway;
    const Listener game;
    const int wakeEvent = require(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK), "eventfd");
    std::thread thread;

    std::mutex mutex;  // guards all members below
    bool isStopping = false;
    std::vector<std::shared_ptr<Line>> lines;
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
    std::vector<Message> received;
    int heartbeats = 0;
    int logins = 0;
};

void GameServers::Inside::run() {
    while (true) {
        std::vector<pollfd> handles{
            {wakeEvent, POLLIN, 0}, {gateway.handle, POLLIN, 0}, {game.handle, POLLIN, 0}};
        std::vector<std::shared_ptr<Line>> polled;
        int pause = -1;  // poll() waits without a time limit
        {
            const std::lock_guard lock(mutex);
            if (isStopping) return;
            std::erase_if(lines, [](const auto& line) { return line->handle < 0; });
            polled = lines;
            if (people) pause = 250;
            if (faults.queue > 0) pause = 1000;
            for (const auto& line : polled)
                handles.push_back({line->handle,
                                   static_cast<short>(line->outgoing.empty() ? POLLIN : POLLIN | POLLOUT),
                                   0});
        }
        const int ready = poll(handles.data(), handles.size(), pause);
        const std::lock_guard lock(mutex);
        if (ready == 0 && faults.queue > 0) {
            --faults.queue;
            for (const auto& line : lines) updateLoginQueue(*line);
        }
        updateTownspeople();
        eventfd_t ignored;
        eventfd_read(wakeEvent, &ignored);
        if (handles[1].revents != 0) accept(gateway);
        if (handles[2].revents != 0) accept(game);
        for (std::size_t i = 0; i < polled.size(); ++i) {
            Line& line = *polled[i];
            // This connection may have been closed since poll(), and its handle may belong to another socket.
            if (line.handle >= 0 && (handles[i + 3].revents & ~POLLOUT) != 0) readFrom(line);
            if (line.handle >= 0 && !line.outgoing.empty()) writeTo(line);
        }
    }
}

void GameServers::Inside::accept(const Listener& listener) {
    const int handle = accept4(listener.handle, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (handle < 0) return;
    const int yes = 1;
    setsockopt(handle, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof(yes));
    lines.push_back(std::make_shared<Line>(handle, &listener == &gateway, settings));
}

void GameServers::Inside::readFrom(Line& line) {
    char bytes[65536];
    const ssize_t count = recv(line.handle, bytes, sizeof(bytes), 0);
    if (count < 0 && errno == EAGAIN) return;
    if (count <= 0) return line.closeSocket();
    try {
        line.reader.add({bytes, static_cast<std::size_t>(count)});
        while (const auto request = line.reader.next()) answer(line, *request);
    } catch (const std::exception& complaint) {
        clientErrors.push_back((line.isToGateway ? "gateway: " : "game server: ") +
                               std::string(complaint.what()));
        line.closeSocket();
    }
}

void GameServers::Inside::writeTo(Line& line) const {
    const std::size_t size = faults.sendsSingleBytes ? 1 : line.outgoing.size();
    const ssize_t count = ::send(line.handle, line.outgoing.data(), size, MSG_NOSIGNAL);
    if (count < 0 && errno != EAGAIN) return line.closeSocket();
    if (count > 0) line.outgoing.erase(0, static_cast<std::size_t>(count));
    if (line.outgoing.empty() && line.closesAfterSending && !faults.staysOpenAfterCut) line.closeSocket();
}

void GameServers::Inside::send(Line& line, std::int32_t number, std::int32_t error, std::string_view body) {
    if (line.closesAfterSending) return;
    std::string bytes = reply(number, error, body);
    for (int i = 0; i < faults.uselessPacketsPerAnswer; ++i) bytes += reply(ignoredMessageNumber, 0, {});
    if (faults.answerBytesBeforeCut >= 0) {
        bytes.resize(std::min(bytes.size(), static_cast<std::size_t>(faults.answerBytesBeforeCut)));
        faults.answerBytesBeforeCut = -1;
        line.closesAfterSending = true;
    }
    line.outgoing += bytes;
}

void GameServers::Inside::answer(Line& line, const Message& request) {
    if (faults.closesAtFirstRequest) return line.closeSocket();
    if (line.isToGateway)
        answerGatewayRequest(line, request);
    else
        answerGameRequest(line, request);
}

void GameServers::Inside::answerGatewayRequest(Line& line, const Message& request) {
    if (request.number != 10100101) throw std::runtime_error("message " + std::to_string(request.number));
    const std::string login = loginKey(parse<protocol::Proto10100101>(request.body));
    if (faults.isSilent) return;
    if (faults.gatewayError != 0) return send(line, 50100101, faults.gatewayError);
    allowedLogins.push_back(login);
    if (!playerFile.empty()) std::ofstream(playerFile, std::ios::app) << "login " << login << '\n';
    protocol::Proto50100101 place;
    place.set_domain("127.0.0.1");
    place.set_port(game.port);
    send(line, 50100101, place);
}

void GameServers::Inside::answerGameRequest(Line& line, const Message& request) {
    const std::int32_t number = request.number + replyNumberOffset;
    const bool isAboutLogin = request.number / 1000 == 10100;
    if (!isAboutLogin) received.push_back(request);
    if (request.number == heartbeat) ++heartbeats;
    if (faults.isSilent) return;

    switch (request.number) {
        case 10100001: {
            const auto wish = parse<protocol::Proto10100001>(request.body);
            if (std::ranges::find(allowedLogins, loginKey(wish)) == allowedLogins.end())
                return send(line, number, -1002);
            ++logins;
            if (faults.loginError != 0) return send(line, number, faults.loginError);
            line.account = wish.account();
            line.server = wish.server_flag();
            line.isInQueue = true;
            return updateLoginQueue(line);
        }
        case 10100002: {
            protocol::Proto50100002 name;
            name.set_name(randomName(parse<protocol::Proto10100002>(request.body).sex()));
            return send(line, number, name);
        }
        case 10100003: return createRole(line, parse<protocol::Proto10100003>(request.body));
        case 10100004: {
            const auto wish = parse<protocol::Proto10100004>(request.body);
            if (faults.enterGameError != 0) return send(line, number, faults.enterGameError);
            for (OwnedRole& owned : roles)
                if (owned.belongsTo(line) && owned.role.role_id() == wish.role_id()) {
                    send(line, number);
                    if (faults.sendsNoRoleData) return;
                    sendRoleData(line, owned.role);
                    return owned.role.set_is_new(0);
                }
            return send(line, number, -1010);
        }
        case 10102025:
            if (fight) return send(line, fight->number, 0, fight->body);
            return send(line, number, 0, request.body);
        case 10135001:
            if (people) return enterScene(line, request);
            [[fallthrough]];
        default:
            if (const auto known = answers.find(number); known != answers.end())
                return send(line, number, 0, known->second);
            return send(line, number, 0, request.number == heartbeat ? "" : request.body);
    }
}

void GameServers::Inside::updateLoginQueue(Line& line) {
    if (!line.isInQueue) return;
    if (faults.queue > 0) {
        protocol::Proto80100008 place;
        place.set_wait_time(faults.queue);
        return send(line, 80100008, place);
    }
    line.isInQueue = false;
    line.isInGame = true;
    protocol::Proto50100001 choice;
    for (const OwnedRole& owned : roles)
        if (owned.belongsTo(line)) *choice.add_role_list() = owned.role;
    send(line, 50100001, choice);
}

void GameServers::Inside::enterScene(Line& line, const Message& request) {
    const auto wish = parse<protocol::Proto10135001>(request.body);
    line.isInTown = wish.scene_id() == people->scene();
    if (!line.isInTown) return send(line, 50135001, 0, request.body);  // other scenes have no people
    for (const Message& message : people->arrivalMessages()) send(line, message.number, 0, message.body);
}

/// Lets the people in the town walk and talk, and reports it to all clients in the town.
void GameServers::Inside::updateTownspeople() {
    const auto now = std::chrono::steady_clock::now();
    const std::chrono::duration<double> passed = now - std::exchange(lastTownspeopleUpdate, now);
    if (!people) return;
    for (const Message& message : people->live(passed.count()))
        for (const auto& line : lines)
            if (line->isInTown && line->handle >= 0) send(*line, message.number, 0, message.body);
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
    return std::ranges::any_of(roles, [&](const OwnedRole& owned) { return owned.role.name() == name; });
}

std::string GameServers::Inside::randomName(int sex) {
    static constexpr std::array men{"云长风", "Bruno", "石敢当", "陆行舟", "Falk", "顾南星", "Otto", "秦岳"};
    static constexpr std::array women{"苏暖", "Merle", "叶知秋", "江晚晴", "Noa", "白露", "Robin", "林栖"};
    const auto& names = sex == 1 ? men : women;
    while (true) {
        const std::size_t round = randomNameCount / names.size();
        std::string name = names[randomNameCount++ % names.size()];
        if (round > 0) name += std::to_string(round);
        if (!isNameTaken(name)) return name;
    }
}

void GameServers::Inside::createRole(Line& line, const protocol::Proto10100003& wish) {
    if (wish.name().empty() || wish.name().find_first_of(" \\\n") != std::string::npos ||
        (wish.career() != 1 && wish.career() != 2))
        throw std::runtime_error("a role that nobody can choose");
    if (isNameTaken(wish.name())) return send(line, 50100003, nameTakenError);
    protocol::ProtoGateRole& role = addRole(line.account, line.server, wish.name(), wish.career(), 1);
    role.set_is_new(1);
    if (!playerFile.empty())
        std::ofstream(playerFile, std::ios::app)
            << "role " << wish.name() << ' ' << wish.career() << ' ' << line.account << '\n';
    protocol::Proto50100003 made;
    made.set_role_id(role.role_id());
    made.set_role_name(role.name());
    send(line, 50100003, made);
}

void GameServers::Inside::sendRoleData(Line& line, const protocol::ProtoGateRole& role) {
    protocol::Proto80101001 data;
    data.set_id(role.role_id());
    data.set_is_new(role.is_new());
    protocol::ProtoShowRole& show = *data.mutable_show();
    show.set_id(role.role_id());
    show.set_name(role.name());
    show.set_career(role.career());
    show.set_level(role.level());
    show.set_hero(role.career() == 1 ? 100701 : 100801);
    send(line, 80101001, data);
    for (auto pushed = answers.lower_bound(firstPushMessageNumber); pushed != answers.end(); ++pushed)
        send(line, pushed->first, 0, pushed->second);
}

GameServers::GameServers(ConnectionSettings settings, int gatewayPort, int gamePort)
    : inside(std::make_unique<Inside>(std::move(settings), gatewayPort, gamePort)) {
    const std::lock_guard lock(inside->mutex);
    inside->addRole("alma", "", "Alma", 1, 7);
}

GameServers::~GameServers() = default;

int GameServers::gatewayPort() const {
    return inside->gateway.port;
}

int GameServers::gamePort() const {
    return inside->game.port;
}

void GameServers::faults(const ServerFaults& faults) {
    const std::lock_guard lock(inside->mutex);
    inside->faults = faults;
    for (const auto& line : inside->lines) inside->updateLoginQueue(*line);
    inside->wake();
}

void GameServers::storePlayersIn(const std::string& file) {
    const std::lock_guard lock(inside->mutex);
    inside->playerFile = file;
    // For each account, the server of its last login, like "s1".
    std::map<std::string, std::string> servers;
    std::ifstream earlier(file);
    for (std::string kind; earlier >> kind;) {
        std::string name, rest;
        int career = 0;
        if (kind == "role") earlier >> name >> career;
        std::getline(earlier >> std::ws, rest);
        if (kind == "role") {
            inside->addRole(rest, servers[rest], name, career, 1);
        } else {
            servers[rest.substr(0, rest.find('|'))] = rest.substr(rest.rfind('|') + 1);
            inside->allowedLogins.push_back(rest);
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

std::vector<Message> GameServers::received() const {
    const std::lock_guard lock(inside->mutex);
    return inside->received;
}

int GameServers::heartbeats() const {
    const std::lock_guard lock(inside->mutex);
    return inside->heartbeats;
}

int GameServers::logins() const {
    const std::lock_guard lock(inside->mutex);
    return inside->logins;
}

void GameServers::push(std::int32_t number, const std::string& body, int error, int times) {
    std::string bytes;
    for (int i = 0; i < times; ++i) bytes += reply(number, error, body);
    pushBytes(bytes);
}

void GameServers::pushBytes(const std::string& bytes) {
    const std::lock_guard lock(inside->mutex);
    for (const auto& line : inside->lines)
        if (line->isInGame) line->outgoing += bytes;
    inside->wake();
}

void GameServers::closeConnections(End end) {
    const std::lock_guard lock(inside->mutex);
    for (const auto& line : inside->lines) {
        if (line->isToGateway || line->handle < 0) continue;
        // connect() with AF_UNSPEC resets the connection, and shutdown() ends it normally. close() alone
        // would do neither while the thread waits for this connection in poll().
        const sockaddr nobody{AF_UNSPEC, {}};
        if (end == End::reset)
            connect(line->handle, &nobody, sizeof(nobody));
        else
            shutdown(line->handle, SHUT_RDWR);
        line->closeSocket();
    }
    inside->wake();
}

}  // namespace standin
