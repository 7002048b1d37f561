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
/// `skip` is the number of innermost callers to leave out. This function itself is never listed.
std::vector<CallSite> callSites(int skip = 0);

/// The same as text, one line a call: "client::Floater::update (client/scene/Floater.cpp:42)".
std::string callStack(int skip = 0);

/// The calls that led to the throw of the exception being handled. Only inside a catch block. When that throw
/// is too long ago, or the exception is no std::exception, the calls that led here.
std::string thrownCallStack();

/// "Floater" for client::Floater: the name by which logs, scripts and content know a class.
std::string shortTypeName(const std::type_info& type);

}  // namespace engine
