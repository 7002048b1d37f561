#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace standin {

/// Returns what clients did wrong; called when the program ends. It keeps the servers alive until then.
using Complaints = std::function<std::vector<std::string>()>;

/// A command line: "FOLDER 8091 servers=sample/servers.json".
struct Words {
    std::vector<std::string> plain;
    std::map<std::string, std::string> options;  ///< those with "="

    /// Removes an option and returns its value, or an empty text when the option wasn't given.
    std::string take(const std::string& option);
};

/// The main function of a stand-in server: starts it, and ends it when the process is asked to end. The exit
/// code is 1 if a client has broken a rule.
int runProgram(int argc, char** argv, const char* help, const std::function<Complaints(Words words)>& start);

}  // namespace standin
