#include "standin/Program.h"

#include <signal.h>

#include <exception>
#include <iostream>
#include <span>

namespace standin {

std::string Arguments::takeOption(const std::string& option) {
    const auto found = options.extract(option);
    return found ? found.mapped() : "";
}

int runServerUntilSignal(int argc, char** argv, const char* usageText,
                         const std::function<GetClientErrors(Arguments arguments)>& startServers) {
    if (argc < 2) {
        std::cerr << usageText;
        return 2;
    }
    try {
        // The signals are blocked before any thread starts, so that all threads leave them to sigwait().
        sigset_t signals;
        sigemptyset(&signals);
        sigaddset(&signals, SIGINT);
        sigaddset(&signals, SIGTERM);
        pthread_sigmask(SIG_BLOCK, &signals, nullptr);

        Arguments arguments;
        for (const std::string argument : std::span(argv + 1, argv + argc)) {
            const std::size_t equalsSign = argument.find('=');
            if (equalsSign == argument.npos)
                arguments.positional.push_back(argument);
            else
                arguments.options[argument.substr(0, equalsSign)] = argument.substr(equalsSign + 1);
        }
        const GetClientErrors getClientErrors = startServers(arguments);
        int signal = 0;
        sigwait(&signals, &signal);
        const std::vector<std::string> errors = getClientErrors();
        for (const std::string& clientError : errors) std::cerr << "complaint about " << clientError << '\n';
        return errors.empty() ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << argv[0] << ": " << error.what() << '\n';
        return 1;
    }
}

}  // namespace standin
