#include "standin/content/CentreServer.h"
#include "standin/content/ContentServer.h"

#include <signal.h>

#include <cstdio>
#include <exception>
#include <iostream>
#include <string>

namespace {

constexpr const char* help =
    "content_and_centre FOLDER [CONTENT-PORT [CENTRE-PORT [GATEWAY]]]\n"
    "Plays the content server with the files of FOLDER and the centre server, until it is ended.\n"
    "Usually the ports are 8091 and 8090, and the gateway is 127.0.0.1:6010.\n";

int serve(int argc, char** argv) {
    const auto argument = [&](int index, const char* usual) {
        return std::string(index < argc ? argv[index] : usual);
    };
    // Before any thread starts, so that all of them leave the signals to sigwait().
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);

    standin::ContentServer content(argv[1], {}, std::stoi(argument(2, "8091")));
    standin::CentreServer centre(argument(4, "127.0.0.1:6010"), std::stoi(argument(3, "8090")));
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
        return serve(argc, argv);
    } catch (const std::exception& error) {
        std::cerr << "content_and_centre: " << error.what() << '\n';
        return 1;
    }
}
