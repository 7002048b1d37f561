#include "standin/Program.h"

#include <signal.h>

#include <exception>
#include <iostream>
#include <span>

namespace standin {

std::string Words::take(const std::string& option) {
    const auto found = options.extract(option);
    return found ? found.mapped() : "";
}

int runServerUntilSignal(int argc, char** argv, const char* help,
                         const std::function<GetClientErrors(Words words)>& start) {
    if (argc < 2) {
        std::cerr << help;
        return 2;
    }
    try {
        // The signals are blocked before any thread starts, so that all threads leave them to sigwait().
        sigset_t signals;
        sigemptyset(&signals);
        sigaddset(&signals, SIGINT);
        sigaddset(&signals, SIGTERM);
        pthread_sigmask(SIG_BLOCK, &signals, nullptr);

        Words words;
        for (const std::string word : std::span(argv + 1, argv + argc)) {
            const std::size_t middle = word.find('=');
            if (middle == word.npos)
                words.plain.push_back(word);
            else
                words.options[word.substr(0, middle)] = word.substr(middle + 1);
        }
        const GetClientErrors clientErrors = start(words);
        int signal = 0;
        sigwait(&signals, &signal);
        const std::vector<std::string> list = clientErrors();
        for (const std::string& clientError : list) std::cerr << "complaint about " << clientError << '\n';
        return list.empty() ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << argv[0] << ": " << error.what() << '\n';
        return 1;
    }
}

}  // namespace standin
