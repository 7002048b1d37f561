#include "standin/Program.h"
#include "standin/game/GameServers.h"

#include <nlohmann/json.hpp>

#include <fstream>
#include <iostream>
#include <memory>
#include <stdexcept>
#include <string>

namespace {

using standin::Troubles;

constexpr const char* help =
    "gateway_and_game SETTINGS [people=FILE] [fight=FILE] [answers=FILE] [TROUBLE=NUMBER...]\n"
    "Plays the gateway on port 6010 and the game server on port 6011 with the keys of the client's settings "
    "file,\n"
    "until it is ended. The files say who is in the town, what happens to who sets out, and what else the "
    "server\n"
    "answers, like those in sample/.\n"
    "Troubles, and what the number says:\n"
    "  gateway-error login-error enter-error   the error, like -1002 for a login that is over or -125 for a "
    "full server\n"
    "  queue      players in front of the login; one a second gets in\n"
    "  silent     1: it takes everything and answers nothing\n"
    "  hangs-up   1: it closes the line at the first request\n"
    "  cut-at     bytes of the first answer, after which the line ends\n"
    "  crumbs     1: every byte travels alone\n"
    "  heap       packets that follow each answer in one piece\n";

Troubles readTroubles(standin::Words& words) {
    const auto take = [&](const char* name, int usual = 0) {
        const std::string number = words.take(name);
        return number.empty() ? usual : std::stoi(number);
    };
    return {.gatewayError = take("gateway-error"),
            .loginError = take("login-error"),
            .enterError = take("enter-error"),
            .queue = take("queue"),
            .isSilent = take("silent") != 0,
            .hangsUp = take("hangs-up") != 0,
            .cutAt = take("cut-at", -1),
            .inCrumbs = take("crumbs") != 0,
            .heap = take("heap")};
}

standin::Complaints serve(standin::Words words) {
    const std::string people = words.take("people"), fight = words.take("fight"),
                      answers = words.take("answers");
    const Troubles troubles = readTroubles(words);
    if (!words.options.empty())
        throw std::invalid_argument("there is no trouble called " + words.options.begin()->first);

    const std::string& settingsFile = words.plain.at(0);
    const auto settings = nlohmann::json::parse(std::ifstream(settingsFile));
    const auto servers = std::make_shared<standin::GameServers>(
        standin::WireSettings{.checksumPrefix = settings.at("checksumPrefix"),
                              .tokenKey = settings.at("tokenKey"),
                              .tokenStartVector = settings.at("tokenStartVector")},
        6010, 6011);
    servers->troubles(troubles);
    servers->keepPlayersIn(settingsFile + ".players");
    if (!people.empty()) servers->peopleFrom(people);
    if (!fight.empty()) servers->fightFrom(fight);
    if (!answers.empty()) servers->answersFrom(answers);
    std::cout << "gateway 127.0.0.1:6010, game server 127.0.0.1:6011" << std::endl;
    return [servers] { return servers->complaints(); };
}

}  // namespace

int main(int argc, char** argv) {
    return standin::runProgram(argc, argv, help, serve);
}
