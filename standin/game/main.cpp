#include "standin/Program.h"
#include "standin/game/GameServers.h"

#include <nlohmann/json.hpp>

#include <fstream>
#include <iostream>
#include <memory>
#include <stdexcept>
#include <string>

namespace {

using standin::ServerFaults;

constexpr const char* usageText =
    "usage: gateway_and_game SETTINGS [people=FILE] [fight=FILE] [answers=FILE] [TROUBLE=NUMBER...]\n"
    "Runs a gateway on port 6010 and a game server on port 6011, until you press Ctrl+C. SETTINGS is the\n"
    "client's settings file; the players' roles are stored beside it, in SETTINGS.players.\n"
    "  people=FILE          the people in the town, like sample/people.json\n"
    "  fight=FILE           the fight of players who set out from the town, like sample/fight.json\n"
    "  answers=FILE         the answers to other requests, like sample/answers.json\n"
    "What can go wrong:\n"
    "  gateway-error=CODE   the gateway refuses the login: -1002 for \"log in again\", -125 for \"full\"\n"
    "  login-error=CODE     the game server refuses the login\n"
    "  enter-error=CODE     the game server doesn't let the role into the game, like -1010\n"
    "  queue=COUNT          so many players wait before the login; one a second gets in\n"
    "  silent=1             the servers answer nothing\n"
    "  hangs-up=1           the connection ends at the first request\n"
    "  cut-at=BYTES         the connection ends after so many bytes of the first answer\n"
    "  crumbs=1             every byte is sent alone\n"
    "  heap=COUNT           each answer is sent together with so many useless packets\n";

ServerFaults readFaults(standin::Arguments& arguments) {
    const auto takeNumber = [&](const char* name, int defaultValue = 0) {
        const std::string number = arguments.takeOption(name);
        return number.empty() ? defaultValue : std::stoi(number);
    };
    return {.gatewayError = takeNumber("gateway-error"),
            .loginError = takeNumber("login-error"),
            .enterGameError = takeNumber("enter-error"),
            .queueLength = takeNumber("queue"),
            .isSilent = takeNumber("silent") != 0,
            .closesAtFirstRequest = takeNumber("hangs-up") != 0,
            .answerBytesBeforeCut = takeNumber("cut-at", -1),
            .sendsSingleBytes = takeNumber("crumbs") != 0,
            .uselessPacketsPerAnswer = takeNumber("heap")};
}

standin::GetClientErrors startServers(standin::Arguments arguments) {
    const std::string peopleFile = arguments.takeOption("people"), fightFile = arguments.takeOption("fight"),
                      answersFile = arguments.takeOption("answers");
    const ServerFaults faults = readFaults(arguments);
    if (!arguments.options.empty())
        throw std::invalid_argument("unknown argument: " + arguments.options.begin()->first);

    const std::string& settingsFile = arguments.positional.at(0);
    const auto settings = nlohmann::json::parse(std::ifstream(settingsFile));
    const auto servers = std::make_shared<standin::GameServers>(
        standin::ConnectionSettings{.checksumPrefix = settings.at("checksumPrefix"),
                                    .tokenKey = settings.at("tokenKey"),
                                    .tokenStartVector = settings.at("tokenStartVector")},
        6010, 6011);
    servers->setFaults(faults);
    servers->storePlayersIn(settingsFile + ".players");
    if (!peopleFile.empty()) servers->readTownspeopleFrom(peopleFile);
    if (!fightFile.empty()) servers->readFightFrom(fightFile);
    if (!answersFile.empty()) servers->readAnswersFrom(answersFile);
    std::cout << "gateway 127.0.0.1:6010, game server 127.0.0.1:6011" << std::endl;
    return [servers] { return servers->clientErrors(); };
}

}  // namespace

int main(int argc, char** argv) {
    return standin::runServerUntilSignal(argc, argv, usageText, startServers);
}
