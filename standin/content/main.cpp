#include "standin/Program.h"
#include "standin/content/CentreServer.h"
#include "standin/content/ContentServer.h"

#include <iostream>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>

namespace {

constexpr const char* help =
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

standin::GetClientErrors serve(standin::Words words) {
    const auto word = [&](std::size_t index, const char* usual) {
        return index < words.plain.size() ? words.plain[index] : usual;
    };
    const auto content = std::make_shared<standin::ContentServer>(words.plain.at(0), standin::Publication{},
                                                                  std::stoi(word(1, "8091")));
    const auto centre =
        std::make_shared<standin::CentreServer>(word(3, "127.0.0.1:6010"), std::stoi(word(2, "8090")));
    centre->readServersFrom(words.take("servers"), words.take("players"));
    for (const auto& [path, faultName] : words.options) {
        if (!path.starts_with('/') || !faultsByName.contains(faultName))
            throw std::invalid_argument("unknown argument: " + path + "=" + faultName);
        centre->web().fail(path, faultsByName.at(faultName));
    }
    std::cout << "content server " << content->web().host() << ", centre server " << centre->web().host()
              << std::endl;
    return [content, centre] { return centre->clientErrors(); };
}

}  // namespace

int main(int argc, char** argv) {
    return standin::runServerUntilSignal(argc, argv, help, serve);
}
