#include "standin/Program.h"
#include "standin/content/CentreServer.h"
#include "standin/content/ContentServer.h"

#include <iostream>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>

namespace {

constexpr const char* usageText =
    "usage: content_and_centre FOLDER [CONTENT-PORT [CENTRE-PORT [GATEWAY]]] [NAME=VALUE...]\n"
    "Runs a content server with the files of FOLDER and a centre server, until you press Ctrl+C.\n"
    "By default, the ports are 8091 and 8090, and the gateway is 127.0.0.1:6010.\n"
    "  servers=FILE   the game servers that players can choose, like sample/servers.json\n"
    "  players=FILE   the file SETTINGS.players, in which gateway_and_game stores the players' roles;\n"
    "                 the server list shows them\n"
    "  PATH=TROUBLE   what goes wrong with each request to the centre server for PATH, as in\n"
    "                 /single/login=slow:\n"
    "    garbage        the answer has wrong bytes\n"
    "    cut-off        the connection ends after half of the answer\n"
    "    silent         half of the answer comes, and then nothing more\n"
    "    slow           the answer takes about a second\n"
    "    portal-page    the answer is the login page of a public Wi-Fi\n"
    "    refused        the answer is status 503\n";

const std::map<std::string, standin::Fault> faultsByName{
    {"garbage", standin::Fault::wrongBytes},
    {"cut-off", standin::Fault::cutOff},
    {"silent", standin::Fault::stall},
    {"slow", standin::Fault::slow},
    {"portal-page", standin::Fault::captivePortalPage},
    {"refused", standin::Fault::unavailable},
};

standin::GetClientErrors startServers(standin::Arguments arguments) {
    const auto argumentOr = [&](std::size_t index, const char* defaultValue) {
        return index < arguments.positional.size() ? arguments.positional[index] : defaultValue;
    };
    const auto contentServer = std::make_shared<standin::ContentServer>(
        arguments.positional.at(0), standin::Publication{}, std::stoi(argumentOr(1, "8091")));
    const auto centreServer = std::make_shared<standin::CentreServer>(argumentOr(3, "127.0.0.1:6010"),
                                                                      std::stoi(argumentOr(2, "8090")));
    centreServer->readServersFrom(arguments.takeOption("servers"), arguments.takeOption("players"));
    for (const auto& [path, faultName] : arguments.options) {
        if (!path.starts_with('/') || !faultsByName.contains(faultName))
            throw std::invalid_argument("unknown argument: " + path + "=" + faultName);
        centreServer->webServer().failRequests(path, faultsByName.at(faultName));
    }
    std::cout << "content server " << contentServer->webServer().host() << ", centre server "
              << centreServer->webServer().host() << std::endl;
    return [contentServer, centreServer] { return centreServer->clientErrors(); };
}

}  // namespace

int main(int argc, char** argv) {
    return standin::runServerUntilSignal(argc, argv, usageText, startServers);
}
