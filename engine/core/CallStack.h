#pragma once

#include <string>
#include <typeinfo>
#include <vector>

namespace engine {

struct CallSite {
    std::string type;  ///< "client::Floater"; empty for a free function.
    std::string function;
    std::string file;  ///< From the root of the repository, or a full path; empty where not known.
    int line = 0;
};

/// The calls that led here, the innermost first, without those inside the standard library. Files and lines
/// are known only to a program with debug information.
/// `skip` leaves out that many callers, this function not counted.
std::vector<CallSite> callSites(int skip = 0);

/// The same as text, one line a call: "client::Floater::update (client/scene/Floater.cpp:42)".
std::string callStack(int skip = 0);

/// The calls that led to the throw of the exception being handled, wherever that was. Only inside a catch
/// block. For one that is no std::exception, or was thrown long ago, the calls that led here.
std::string thrownCallStack();

/// "Floater" for client::Floater: the name by which logs, scripts and content know a class.
std::string shortTypeName(const std::type_info& type);

}  // namespace engine
