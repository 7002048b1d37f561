#include "standin/game/GameServers.h"

#include <nlohmann/json.hpp>
#include <signal.h>

#include <fstream>
#include <iostream>
#include <map>
#include <stdexcept>
#include <string>

namespace {

using standin::Troubles;

constexpr const char* help =
    "gateway_and_game SETTINGS [TROUBLE=NUMBER...]\n"
    "Plays the gateway on port 6010 and the game server on port 6011 with the keys of the client's settings "
    "file,\n"
    "until it is ended. Troubles, and what the number says:\n"
    "  gateway-error login-error enter-error   the error, like -1002 for a login that is over or -125 for a "
    "full server\n"
    "  queue      players in front of the login; one a second gets in\n"
    "  silent     1: it takes everything and answers nothing\n"
    "  hangs-up   1: it closes the line at the first request\n"
    "  cut-at     bytes of the first answer, after which the line ends\n"
    "  crumbs     1: every byte travels alone\n"
    "  heap       packets that follow each answer in one piece\n";

Troubles readTroubles(int count, char** words) {
    std::map<std::string, int> numbers;
    for (int i = 0; i < count; ++i) {
        const std::string word = words[i];
        const std::size_t middle = word.find('=');
        if (middle == std::string::npos) throw std::invalid_argument(word + " isn't TROUBLE=NUMBER");
        numbers[word.substr(0, middle)] = std::stoi(word.substr(middle + 1));
    }
    const auto take = [&](const char* name, int usual = 0) {
        const auto found = numbers.extract(name);
        return found ? found.mapped() : usual;
    };
    const Troubles troubles{.gatewayError = take("gateway-error"),
                            .loginError = take("login-error"),
                            .enterError = take("enter-error"),
                            .queue = take("queue"),
                            .isSilent = take("silent") != 0,
                            .hangsUp = take("hangs-up") != 0,
                            .cutAt = take("cut-at", -1),
                            .inCrumbs = take("crumbs") != 0,
                            .heap = take("heap")};
    if (!numbers.empty()) throw std::invalid_argument("there is no trouble called " + numbers.begin()->first);
    return troubles;
}

int serve(const char* settingsFile, const Troubles& troubles) {
    const auto settings = nlohmann::json::parse(std::ifstream(settingsFile));
    // Before any thread starts, so that all of them leave the signals to sigwait().
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);

    standin::GameServers servers({.checksumPrefix = settings.at("checksumPrefix"),
                                  .tokenKey = settings.at("tokenKey"),
                                  .tokenStartVector = settings.at("tokenStartVector")},
                                 6010, 6011);
    servers.troubles(troubles);
    servers.keepPlayersIn(std::string(settingsFile) + ".players");
    std::cout << "gateway 127.0.0.1:6010, game server 127.0.0.1:6011" << std::endl;
    int signal = 0;
    sigwait(&signals, &signal);
    for (const std::string& complaint : servers.complaints())
        std::cerr << "complaint about " << complaint << '\n';
    return servers.complaints().empty() ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::cerr << help;
        return 2;
    }
    try {
        return serve(argv[1], readTroubles(argc - 2, argv + 2));
    } catch (const std::exception& error) {
        std::cerr << "gateway_and_game: " << error.what() << '\n';
        return 1;
    }
}
