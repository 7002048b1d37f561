#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace standin {

/// Returns the mistakes that clients have made. runServerUntilSignal() calls this function when the program
/// ends. The function is a lambda that captures the servers, so they run until then.
using GetClientErrors = std::function<std::vector<std::string>()>;

/// The arguments of a program, like "FOLDER 8091 servers=sample/servers.json".
struct Arguments {
    std::vector<std::string> positional;
    std::map<std::string, std::string> options;  ///< arguments like NAME=VALUE

    /// Removes an option and returns its value, or an empty text when the option wasn't given.
    std::string takeOption(const std::string& option);
};

/// The main function of a stand-in server. The exit code is 1 if a client has broken a rule.
int runServerUntilSignal(int argc, char** argv, const char* usageText,
                         const std::function<GetClientErrors(Arguments arguments)>& startServers);

}  // namespace standin
