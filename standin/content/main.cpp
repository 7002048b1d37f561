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
    "content_and_centre FOLDER [CONTENT-PORT [CENTRE-PORT [GATEWAY]]] [WORD=VALUE...]\n"
    "Plays the content server with the files of FOLDER and the centre server, until it is ended.\n"
    "Usually the ports are 8091 and 8090, and the gateway is 127.0.0.1:6010.\n"
    "  servers=FILE   the game servers that players can choose, like sample/servers.json\n"
    "  players=FILE   where the game server keeps its players; so their servers are known\n"
    "  PATH=TROUBLE   what the centre server does to all requests there, like /single/login=slow:\n"
    "                 garbage, cut-off, silent, slow, portal-page or refused\n";

const std::map<std::string, standin::Fault> troubles{
    {"garbage", standin::Fault::wrongBytes},     {"cut-off", standin::Fault::cutOff},
    {"silent", standin::Fault::stall},           {"slow", standin::Fault::slow},
    {"portal-page", standin::Fault::portalPage}, {"refused", standin::Fault::unavailable},
};

standin::Complaints serve(standin::Words words) {
    const auto word = [&](std::size_t index, const char* usual) {
        return index < words.plain.size() ? words.plain[index] : usual;
    };
    const auto content = std::make_shared<standin::ContentServer>(words.plain.at(0), standin::Publication{},
                                                                  std::stoi(word(1, "8091")));
    const auto centre =
        std::make_shared<standin::CentreServer>(word(3, "127.0.0.1:6010"), std::stoi(word(2, "8090")));
    centre->serversFrom(words.take("servers"), words.take("players"));
    for (const auto& [path, trouble] : words.options) {
        if (!path.starts_with('/') || !troubles.contains(trouble))
            throw std::invalid_argument("nobody knows what " + path + "=" + trouble + " means");
        centre->web().fail(path, troubles.at(trouble));
    }
    std::cout << "content server " << content->web().host() << ", centre server " << centre->web().host()
              << std::endl;
    return [content, centre] { return centre->complaints(); };
}

}  // namespace

int main(int argc, char** argv) {
    return standin::runProgram(argc, argv, help, serve);
}
