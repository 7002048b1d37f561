#pragma once

#include <string>
#include <typeinfo>
#include <vector>

namespace engine {

struct CallSite {
    std::string type;  ///< The class or namespace, like "client::Floater"; may be empty.
    std::string function;
    std::string file;  ///< The path from the repository's root, or a full path; empty if unknown.
    int line = 0;
};

/// The current call stack, the innermost call first, without the calls inside the standard library. Files and
/// lines are known only if the program has debug information. `skip` is the number of innermost callers to
/// leave out. This function itself is never listed.
std::vector<CallSite> currentCallStack(int skip = 0);

/// currentCallStack() as text, with one line for each call: "client::Floater::update
/// (client/scene/Floater.cpp:42)".
std::string callStackText(int skip = 0);

/// The call stack at the throw of the exception that is being handled. May only be called inside a catch
/// block. Only the latest exceptions are remembered. For an older one, or one that is no std::exception, this
/// is the current call stack.
std::string exceptionCallStackText();

/// The class name without namespaces, as logs, scripts and content use it: "Floater" for client::Floater.
std::string shortTypeName(const std::type_info& type);

}  // namespace engine
