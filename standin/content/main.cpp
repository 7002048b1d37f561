#include "standin/content/CentreServer.h"
#include "standin/content/ContentServer.h"

#include <signal.h>

#include <exception>
#include <iostream>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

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

int serve(std::vector<std::string> words) {
    std::map<std::string, std::string> options;
    std::erase_if(words, [&](const std::string& word) {
        const std::size_t middle = word.find('=');
        return middle != word.npos && options.emplace(word.substr(0, middle), word.substr(middle + 1)).second;
    });
    const auto word = [&](std::size_t index, const char* usual) {
        return index < words.size() ? words[index] : usual;
    };
    // Before any thread starts, so that all of them leave the signals to sigwait().
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);

    standin::ContentServer content(words.at(0), {}, std::stoi(word(1, "8091")));
    standin::CentreServer centre(word(3, "127.0.0.1:6010"), std::stoi(word(2, "8090")));
    const auto take = [&](const char* name) {
        const auto found = options.extract(name);
        return found ? found.mapped() : std::string();
    };
    centre.serversFrom(take("servers"), take("players"));
    for (const auto& [path, trouble] : options) {
        if (!path.starts_with('/') || !troubles.contains(trouble))
            throw std::invalid_argument("nobody knows what " + path + "=" + trouble + " means");
        centre.web().fail(path, troubles.at(trouble));
    }
    std::cout << "content server " << content.web().host() << ", centre server " << centre.web().host()
              << std::endl;
    int signal = 0;
    sigwait(&signals, &signal);
    for (const std::string& complaint : centre.complaints())
        std::cerr << "complaint about " << complaint << '\n';
    return centre.complaints().empty() ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::cerr << help;
        return 2;
    }
    try {
        return serve({argv + 1, argv + argc});
    } catch (const std::exception& error) {
        std::cerr << "content_and_centre: " << error.what() << '\n';
        return 1;
    }
}
